#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "cloud/client/UserSettingsRecords.h"
#include "cloud/sync/FriendsCache.h"
#include "cloud/sync/UserSettings.h"
#include "runtime/Stored.h"

// Keeps the settings and the backend's copy of them in step.
class IUserSettingsCloudSynchronizer {
public:
    virtual ~IUserSettingsCloudSynchronizer() = default;
    Event<> settingsSynced;
    virtual Routine Synchronize(EnumeratorResult<bool> isSuccessful) = 0;
};

// Hooks of the module that builds the store; either may be empty.
struct UserSettingsInitializationData {
    std::function<void(IUserSettings& settings)> defaultSettingsHandler;  // for a player without any settings
    std::function<void(Json& privateSettings, Json& publicSettings)>
        versionConverter;  // for every document before it is read
};

// The changes that this device sends to the backend, kept until it has answered.
struct UserSettingsPatch {
    std::string id;            // empty: there is none
    UserSettingsDTO document;  // the settings that the patch leads to
    static void Describe(auto& type) {
        type.Json("id", &UserSettingsPatch::id).Json("document", &UserSettingsPatch::document);
    }
};

// The store behind IUserSettings. It keeps the states of all described classes with a SettingsProvider in signed
// preferences, beside their basis: the last document that was accepted from the backend, and a patch that is on its way
// there. Each of these may be damaged, and then comes from an older copy. Settings that belong to another basis are
// joined with the backend's without any, or the difference would count as something that the player did.
//
// All of this is one game. Its owner is the player who last joined it with his account's. It stays his while he is
// signed out, with whatever is done meanwhile. When another player signs in, it is kept for the owner's return.
class UserSettingsManager final : public IUserSettings {
public:
    // Doesn't keep the synchronizer alive, since that holds services that hold the settings.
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

    // Empty for a game with which nobody has ever signed in.
    const std::string& Owner() const override { return owner->id; }
    const std::string& FormerOwners() const override { return owner->former; }
    void SetOwner(const std::string& player) {
        if (player != Owner()) owner.Set({player, Owner().empty() ? owner->former : ""});
    }
    // Makes the player the owner of a game that nobody owns. It is joined with the one that is kept here for him.
    void Attach(const std::string& player);
    // Switches to the game of another player. If one is kept here for him of which his account doesn't know all, it is
    // used, the result is true, and the caller joins it with his account's game. Otherwise he gets his account's game,
    // or, without one, a copy of the present game from which everything that its owner has paid for is taken out.
    bool ChangeOwner(const std::string& player, const UserSettingsDTO* document);
    // Called when the player's account was deleted. His game belongs to whoever signs in next.
    void ForgetPlayer(const std::string& player);

    // For the synchronizer: the last document of the backend, what has changed since, and newer ones.
    const std::optional<UserSettingsDTO>& CloudSettings() const { return cloudSettings; }
    const UserSettingsPatch& Patch() const { return patch; }
    // An answer of the backend settles the patch.
    void SetCloudSettings(std::optional<UserSettingsDTO> document) { SetBasis(std::move(document), {}); }
    void SetPatch(UserSettingsPatch made) { SetBasis(cloudSettings, std::move(made)); }
    bool AnyLocalChanges() const;
    // The present settings, as the next version of the backend's document.
    UserSettingsDTO GetLocalDocument() const;
    // Lists the values by which the present settings differ from the document. Settings that this version of the game
    // doesn't know are left as they are.
    void GetChanges(const UserSettingsDTO& document, JsonTable& valuesToSet, JsonTable& valuesToUnset) const;
    // Joins a newer document with what has changed here since the last one. When a state can't do that, everything
    // stays as it was, and the text says why; it is empty when all went well.
    std::string MergeLocalWithData(const UserSettingsDTO& newest);
    // Replaces the states by those of a document; not saved. Those that it lacks come from the document of the backend.
    void SetSettings(const Json& privateSettings, const Json& publicSettings, const UserSettingsDTO& cloud = {});

protected:
    void* GetState(const TypeInfo& type) override;
    Json GetFriendState(const TypeInfo& type, const CloudUser& user) const override;

private:
    struct State {
        const TypeInfo* type;
        const SettingsProvider* provider;
        std::shared_ptr<void> value;
    };

    // Whose game this is.
    struct AttachedUser {
        std::string id, former;  // the latter are marks, one after the other
        static void Describe(auto& type) {
            type.Json("attachedUserId", &AttachedUser::id).Json("formerUser", &AttachedUser::former);
        }
    };

    void Load();
    void Store();
    void KeepForOwner();
    UserSettingsDTO Convert(const Json& privateSettings, const Json& publicSettings) const;
    void SetBasis(std::optional<UserSettingsDTO> document, UserSettingsPatch made);
    Json ToTable(bool isPublic) const;
    void MergeAll(const UserSettingsDTO& newest, const UserSettingsDTO& last);
    void Merge(State& state, const Json& newest, const Json& last);
    bool IsReady(const State& state, const std::vector<const TypeInfo*>& merged) const;

    int dataVersion;
    std::shared_ptr<IFriendsCache> friendsCache;
    std::weak_ptr<IUserSettingsCloudSynchronizer> synchronizer;
    UserSettingsInitializationData initialization;
    Stored<AttachedUser> owner{"UserSettings", "Store"};
    std::vector<State> states;
    std::optional<UserSettingsDTO> cloudSettings;
    UserSettingsPatch patch;
    std::string basis;  // differs whenever the document or the patch does
    bool isMerging = false;
    Subscription synced;
};
