#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/Errors.h"
#include "base/GuardedEvent.h"
#include "cloud/sync/SettingsProvider.h"
#include "runtime/JsonSerializer.h"
#include "runtime/Routine.h"

struct CloudUser;

// The one place where all modules keep their lasting states. A module changes the record that it gets here in place,
// and saves; the record stays where it is for as long as the game runs.
class IUserSettings {
public:
    virtual ~IUserSettings() = default;

    GuardedEvent<> settingsSynced, settingsSaved;

    // Whether these contain what the player did on his other devices. That is awaited from the start of the game or his
    // sign-in on, until the backend was asked. It is unheard when there was no answer, and again when he returns to the
    // game.
    enum class OtherDevices { Awaited, Unheard, Heard };
    OtherDevices GetOtherDevices() const { return otherDevices; }
    void SetOtherDevices(OtherDevices now) {
        const bool wereAwaited = std::exchange(otherDevices, now) == OtherDevices::Awaited;
        if (wereAwaited && now != OtherDevices::Awaited) otherDevicesAsked.Raise();
    }
    GuardedEvent<> otherDevicesAsked;

    template <class T>
    T& GetSettings() {
        return *static_cast<T*>(GetState(TypeOf<T>()));
    }
    // A friend's public state. Nothing for private states, and for friends that aren't known.
    template <class T>
    std::optional<T> GetFriendSettings(const CloudUser& user) const {
        return JsonSerializer::HashtableToObject<T>(GetFriendState(TypeOf<T>(), user));
    }
    // The player whose game this is, also while he is signed out. Empty before anybody has signed in.
    virtual const std::string& Owner() const = 0;
    // The marks of those who owned it until they deleted their accounts. What still waits for them comes with it.
    virtual const std::string& FormerOwners() const = 0;
    virtual void SaveLocalSettings() = 0;
    // Resets the state to that of a new player, without saving.
    template <class T>
    void ResetSettings() {
        GetSettings<T>() = T();
    }

    virtual void SyncUserSettings() = 0;
    virtual Routine SyncUserSettingsAndWaitForFinish() = 0;

    // Everything as JSON, each part by the names of its states.
    virtual Json GetPrivateSettings() const = 0;
    virtual Json GetPublicSettings() const = 0;
    // Takes over a whole document with "privateSettings" and "publicSettings", and saves. What the player has paid for
    // since stays his. False, and nothing changes, when one of them is missing.
    virtual bool Restore(const Json& document) = 0;
    // A state from a document, or that of a new player when the document lacks it.
    template <class T>
    static T GetSettingsFromRawData(const Json& document) {
        const SettingsProvider& provider = ProviderOf(TypeOf<T>());
        return JsonSerializer::HashtableToObject<T>(
                   document[provider.isPublic ? "publicSettings" : "privateSettings"][provider.name])
            .value_or(T());
    }

protected:
    static const SettingsProvider& ProviderOf(const TypeInfo& type);
    virtual void* GetState(const TypeInfo& type) = 0;
    virtual Json GetFriendState(const TypeInfo& type, const CloudUser& user) const = 0;

private:
    OtherDevices otherDevices = OtherDevices::Heard;
};

// Reads one state through to the store, for modules that need no more of it.
template <class T>
class UserSettingsGetter {
public:
    explicit UserSettingsGetter(std::shared_ptr<IUserSettings> settings) : settings(std::move(settings)) {}
    T& Get() const { return settings->GetSettings<T>(); }
    std::optional<T> GetFriend(const CloudUser& user) const { return settings->GetFriendSettings<T>(user); }

private:
    std::shared_ptr<IUserSettings> settings;
};

class IUserSettingsGetterFactory {
public:
    virtual ~IUserSettingsGetterFactory() = default;
    template <class T>
    UserSettingsGetter<T> GetUserSettings() const {
        return UserSettingsGetter<T>(Settings());
    }

protected:
    virtual std::shared_ptr<IUserSettings> Settings() const = 0;
};
class UserSettingsGetterFactory final : public IUserSettingsGetterFactory {
public:
    explicit UserSettingsGetterFactory(std::shared_ptr<IUserSettings> settings) : settings(std::move(settings)) {}

protected:
    std::shared_ptr<IUserSettings> Settings() const override { return settings; }

private:
    std::shared_ptr<IUserSettings> settings;
};

// What every player's friends can see.
struct PublicUserSettings {
    float totalSecondsPlayed = 0;
    int sessionsPlayed = 0;
    bool userIsVip = false;

    void MergeFromOther(const PublicUserSettings& newest, const PublicUserSettings*) { *this = newest; }
    static void Describe(auto& type) {
        type.With(PublicSettings<PublicUserSettings>("commonPublic"))
            .Json("tsp", &PublicUserSettings::totalSecondsPlayed);
        type.Json("sp", &PublicUserSettings::sessionsPlayed).Json("vip", &PublicUserSettings::userIsVip);
    }
};
