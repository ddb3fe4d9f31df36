#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "cloud/client/UserSettingsRecords.h"
#include "cloud/sync/FriendsCache.h"
#include "cloud/sync/UserSettings.h"

// Keeps the settings and the backend's copy of them in step.
class IUserSettingsCloudSynchronizer {
public:
    virtual ~IUserSettingsCloudSynchronizer() = default;
    Event<> settingsSynced;
    virtual Routine Synchronize(EnumeratorResult<bool> isSuccessful) = 0;
};

// What the module that builds the store may add to it; either may be empty.
struct UserSettingsInitializationData {
    std::function<void(IUserSettings& settings)> defaultSettingsHandler;  // for a player without any settings
    std::function<void(Json& privateSettings, Json& publicSettings)>
        versionConverter;  // for every document before it is read
};

// The store behind IUserSettings. It keeps the states of all described classes with a SettingsProvider in signed
// preferences, beside the last document that was accepted from the backend.
class UserSettingsManager final : public IUserSettings {
public:
    UserSettingsManager(int dataVersion, std::shared_ptr<IFriendsCache> friendsCache,
                        std::shared_ptr<IUserSettingsCloudSynchronizer> synchronizer,
                        UserSettingsInitializationData initialization = {});
    ~UserSettingsManager() override;

    // For older modules that aren't handed the store.
    static UserSettingsManager& Instance();
    template <class T>
    static T& Get() {
        return Instance().GetSettings<T>();
    }
    template <class T>
    static std::optional<T> GetFriend(const CloudUser& user) {
        return Instance().GetFriendSettings<T>(user);
    }

    void SaveLocalSettings() override;
    void SyncUserSettings() override;
    Routine SyncUserSettingsAndWaitForFinish() override;
    Json GetPrivateSettings() const override { return ToTable(false); }
    Json GetPublicSettings() const override { return ToTable(true); }
    bool Restore(const Json& document) override;

    // For the synchronizer: the last document of the backend, what has changed since, and newer ones.
    const std::optional<UserSettingsDTO>& CloudSettings() const { return cloudSettings; }
    void SetCloudSettings(std::optional<UserSettingsDTO> document);
    bool AnyLocalChanges() const;
    void GetChanges(JsonTable& valuesToSet, JsonTable& valuesToUnset) const;
    void MergeLocalWithData(const UserSettingsDTO& newest);
    // Replaces the states by those of a document; not saved.
    void SetSettings(const Json& privateSettings, const Json& publicSettings);

protected:
    void* GetState(const TypeInfo& type) override;
    Json GetFriendState(const TypeInfo& type, const CloudUser& user) const override;

private:
    struct State {
        const TypeInfo* type;
        const SettingsProvider* provider;
        std::shared_ptr<void> value;
    };

    void Load();
    Json ToTable(bool isPublic) const;
    void Merge(State& state, const Json& newest);

    int dataVersion;
    std::shared_ptr<IFriendsCache> friendsCache;
    std::shared_ptr<IUserSettingsCloudSynchronizer> synchronizer;
    UserSettingsInitializationData initialization;
    std::vector<State> states;
    std::optional<UserSettingsDTO> cloudSettings;
    Subscription synced;
};
