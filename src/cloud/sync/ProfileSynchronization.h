// How the player shows himself to others: a name, an avatar, and whatever modules make public. The backend's word
// counts; this device keeps a copy. A player has no profile until a module needs one:
//
//   EnumeratorResult<std::optional<Profile>> profile;
//   co_yield profileAccess->EnsureProfileExists(profile);
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "base/Event.h"
#include "runtime/Json.h"
#include "runtime/Routine.h"

struct Avatar {
    std::string id;
    std::string type;  // "game" for those of this game
    Json features;

    static void Describe(auto& type) {
        type.Json("_id", &Avatar::id).Json("type", &Avatar::type).Json("features", &Avatar::features);
    }
};

struct Profile {
    std::string id, name;
    Avatar avatar;
    std::string country, userId, deviceId;
    Json publicData;  // a table

    static void Describe(auto& type) {
        type.Json("_id", &Profile::id).Json("name", &Profile::name).Json("avatar", &Profile::avatar);
        type.Json("country", &Profile::country).Json("userId", &Profile::userId).Json("deviceId", &Profile::deviceId);
        type.Json("publicData", &Profile::publicData);
    }
};

// What others may know beside name and avatar. It is made anew whenever the backend is asked.
class PublicDataProvider {
public:
    void RegisterDataCreator(std::function<JsonTable()> creator) { create = std::move(creator); }
    Json RecreateData() const { return create ? create() : JsonTable(); }

private:
    std::function<JsonTable()> create;
};

class IProfileAccess {
public:
    virtual ~IProfileAccess() = default;

    virtual const std::optional<Profile>& GetLocalProfile() const = 0;
    bool HasValidLocalProfile() const { return GetLocalProfile().has_value(); }

    // Forgets the backend's copy, because another player may have signed in. The next synchronization asks for his
    // profile.
    virtual void ClearCachedCloudProfile() = 0;
    virtual void ClearCache() = 0;  // forgets the local one, too

    virtual Routine Synchronize(EnumeratorResult<std::optional<Profile>> result) = 0;
    // Creates a profile with a random name and avatar if the player has none. The result is empty when the backend
    // can't be reached.
    virtual Routine EnsureProfileExists(EnumeratorResult<std::optional<Profile>> result) = 0;
    virtual Routine SetProfileInformation(std::string name, std::optional<Avatar> avatar,
                                          EnumeratorResult<bool> isSuccessful) = 0;

    Event<> profileSynchronized;
};
