#include <algorithm>

#include "peer/Services.h"

namespace {

Json& Documents(CloudCall& call) { return TableIn(call.kept, "userSettings"); }

bool HasBothParts(const Json& document) {
    return document["privateSettings"].AsTable() && document["publicSettings"].AsTable();
}

Json WithoutPrivatePart(const Json& document) {
    Json copy = Copy(document);
    copy.AsTable()->Erase("privateSettings");
    return copy;
}

Json GetSettings(CloudCall& call) {
    const Json& document = Documents(call)[call.userId];
    return document.IsNull() ? JsonTable() : JsonTable{{"userSettings", document}};
}

Json Create(CloudCall& call) {
    const Json& told = call.body["userSettings"];
    if (!HasBothParts(told)) return Refuse(-7, "The document lacks a part");
    // When two devices create the settings of the same new user, the second takes over what the first has stored.
    if (!Documents(call)[call.userId].IsNull()) return Refuse(-18, "There is a document already");
    Documents(call).Set(call.userId, JsonTable{{"_id", IdOf("userSettings", call.userId)},
                                               {"userId", call.userId},
                                               {"version", 1},
                                               {"privateSettings", told["privateSettings"]},
                                               {"publicSettings", told["publicSettings"]}});
    return GetSettings(call);
}

// Refuses a change to a version of the document that is no longer the latest, so that nobody overwrites what he hasn't
// seen.
Json RefuseOldVersion(CloudCall& call) {
    const Json& document = Documents(call)[call.userId];
    if (document.IsNull()) return Refuse(-404, "There is no document");
    if (document["version"].AsInteger() == call.body["version"].AsInteger()) return Json();
    Json answer = Refuse(-8, "There is a newer version");
    answer.Set("userSettings", document);
    return answer;
}

Json Patch(CloudCall& call) {
    if (Json refusal = RefuseOldVersion(call); !refusal.IsNull()) return refusal;
    const Json &set = call.body["set"], &unset = call.body["unset"];
    for (const Json* paths : {&set, &unset}) {
        for (const auto& [path, value] : paths->AsTable() ? *paths->AsTable() : JsonTable()) {
            if (!path.starts_with("privateSettings.") && !path.starts_with("publicSettings."))
                return Refuse(-9, "Only the two parts can be changed, not " + path);
        }
    }
    Json& document = (*Documents(call).AsTable())[call.userId];
    for (const auto& [path, value] : unset.AsTable() ? *unset.AsTable() : JsonTable()) EraseAt(document, path);
    for (const auto& [path, value] : set.AsTable() ? *set.AsTable() : JsonTable()) SetAt(document, path, value);
    document.Set("version", *document["version"].AsInteger() + 1);
    return GetSettings(call);
}

Json Replace(CloudCall& call) {
    const Json told = call.body["userSettings"];
    if (!HasBothParts(told)) return Refuse(-7, "The document lacks a part");
    const Json& document = Documents(call)[call.userId];
    if (document.IsNull()) return Refuse(-404, "There is no document");
    Json& kept = (*Documents(call).AsTable())[call.userId];
    for (const char* part : {"privateSettings", "publicSettings"}) kept.Set(part, told[part]);
    kept.Set("version", *document["version"].AsInteger() + 1);
    return GetSettings(call);
}

// Returns the user's friends with the names of their accounts, but without their secrets.
Json GetFriends(CloudCall& call) {
    Json::List friends, settings;
    for (const std::string& id : FriendsOf(call.kept, call.userId)) {
        Json user = Copy(call.kept["users"][id]);
        user.AsTable()->Erase("friendIds");
        friends.push_back(std::move(user));
        if (const Json& document = Documents(call)[id]; !document.IsNull())
            settings.push_back(WithoutPrivatePart(document));
    }
    return JsonTable{{"friends", std::move(friends)}, {"settings", std::move(settings)}};
}

}  // namespace

void AddUserSettings(PeerServices& services) {
    services.OnCloud("/game/v1/user-settings/get", Signer::User, &GetSettings);
    services.OnCloud("/game/v1/user-settings/create", Signer::User, &Create);
    services.OnCloud("/game/v1/user-settings/update", Signer::User, &Replace);
    services.OnCloud("/game/v2/user-settings/patch", Signer::User, &Patch);
    services.OnCloud("/game/v1/user-settings/get-friends", Signer::User, &GetFriends);
    services.OnCloud("/game/v1/user-settings/delete", Signer::User, [](CloudCall& call) -> Json {
        Documents(call).AsTable()->Erase(call.userId);
        return JsonTable();
    });
    services.OnCloud("/game/v1/user-settings/get-other", Signer::Device, [](CloudCall& call) -> Json {
        const Json& document = Documents(call)[call.body["userId"].ToText()];
        return document.IsNull() ? JsonTable() : JsonTable{{"userSettings", WithoutPrivatePart(document)}};
    });
}
