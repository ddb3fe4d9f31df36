#include <algorithm>

#include "peer/Services.h"
#include "peer/services/Competitors.h"
#include "runtime/Random.h"

namespace {

// Deletes a user with his documents, profile, scores and seats in tournaments, and signs him out on all devices.
void Forget(Json& kept, const std::string& userId) {
    TableIn(kept, "users").AsTable()->Erase(userId);
    TableIn(kept, "userSettings").AsTable()->Erase(userId);
    TableIn(kept, "profiles").AsTable()->Erase("user " + userId);
    for (const auto& [leaderboard, scores] : *TableIn(kept, "scores").AsTable()) scores.AsTable()->Erase(userId);
    ForgetSeats(kept, userId);
    for (const auto& [uid, device] : *TableIn(kept, "devices").AsTable()) {
        for (const char* key : {"userId", "lastUserId"}) {
            if (device[key] == Json(userId)) device.AsTable()->Erase(key);
        }
    }
}

Json SignOut(CloudCall& call) {
    TableIn(TableIn(call.kept, "devices"), call.deviceUid).AsTable()->Erase("userId");
    return JsonTable();
}

}  // namespace

std::string FindUser(const Json& kept, std::string_view accountType, std::string_view externalId) {
    const JsonTable* users = kept["users"].AsTable();
    if (!users) return {};
    const auto found = std::ranges::find_if(*users, [&](const JsonTable::Entry& user) {
        return user.value["accountType"] == Json(accountType) && user.value["externalId"] == Json(externalId);
    });
    return found == users->end() ? "" : found->key;
}

// Two users are friends when either of them has reported it. So those who played before a friend began know him, too.
std::vector<std::string> FriendsOf(const Json& kept, const std::string& userId) {
    const auto names = [](const Json& user, const Json& other) {
        const Json::List* ids = user["friendIds"].AsList();
        return ids && std::ranges::count(*ids, other["externalId"]) > 0;
    };
    std::vector<std::string> friends;
    const Json& user = kept["users"][userId];
    const JsonTable* users = kept["users"].AsTable();
    for (const auto& [id, other] : users ? *users : JsonTable()) {
        if (id != userId && user["accountType"] == other["accountType"] && (names(user, other) || names(other, user)))
            friends.push_back(id);
    }
    return friends;
}

void AddUsers(PeerServices& services) {
    // One user for each account, whatever device he signs in on. Who was deleted or forgotten gets another id. Who
    // comes from the social network must be signed in there; of others any access token is believed, but one that
    // begins with "expired".
    services.OnCloud("/users/v4/create-or-update", Signer::Device, [&services](CloudCall& call) -> Json {
        const Json& told = call.body["user"];
        const std::string *account = told["accountType"].AsText(), *externalId = told["externalId"].AsText();
        if (!account || !externalId || externalId->empty()) return Refuse(-7, "The user has no account");
        const std::string token = told["accessToken"].ToText();
        const bool isGood = *account == "facebook" ? IsSessionOf(call.kept, *externalId, token, call.now)
                                                   : !token.empty() && !token.starts_with("expired");
        if (!isGood) return Refuse(-13, "The access token isn't valid any more");

        std::string id = FindUser(call.kept, *account, *externalId);
        if (id.empty()) id = IdOf("user", MakeGuid());
        Json& user = TableIn(TableIn(call.kept, "users"), id);
        user.Set("_id", id);
        user.Set("pushEnabled", !user["pushEnabled"].AsBool() || *user["pushEnabled"].AsBool());
        for (const char* key : {"accountType", "externalId", "displayName", "friendIds", "pushEnabled"}) {
            if (!told[key].IsNull()) user.Set(key, told[key]);
        }
        Json& device = TableIn(TableIn(call.kept, "devices"), call.deviceUid);
        device.Set("userId", id), device.Set("lastUserId", id);

        Json answer = Copy(user);
        answer.AsTable()->Erase("friendIds");
        answer.Set("authSecret", services.SecretOf(id));
        return JsonTable{{"user", answer}};
    });
    for (const char* path : {"/users/v1/logout-from-device", "/users/v1/logout-from-current-device"})
        services.OnCloud(path, Signer::User, &SignOut);

    services.OnCloud("/users/v1/delete", Signer::User, [](CloudCall& call) -> Json {
        Forget(call.kept, call.userId);
        return JsonTable();
    });
    // The game sends this request after the user has signed out. So a device may delete the user who was the last to be
    // signed in on it.
    services.OnCloud("/users/v2/delete", Signer::Device, [](CloudCall& call) -> Json {
        const Json& asked = call.body["userId"];
        if (call.kept["users"][asked.ToText()].IsNull()) return Refuse(-404, "There is no such user");
        if (!asked.AsText() || asked != call.kept["devices"][call.deviceUid]["lastUserId"])
            return Refuse(-12, "This user wasn't the last one on the device");
        Forget(call.kept, std::string(*asked.AsText()));
        return JsonTable();
    });
}
