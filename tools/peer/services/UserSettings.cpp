// The documents lie in a database with rules of its own: it keeps no table without members, takes no names that it
// could mistake for paths or operators, and changes nothing twice at once.
#include <algorithm>
#include <set>

#include "base/Text.h"
#include "peer/Services.h"

namespace {

Json& Documents(CloudCall& call) { return TableIn(call.kept, "userSettings"); }

bool HasBothParts(const Json& document) {
    return document["privateSettings"].AsTable() && document["publicSettings"].AsTable();
}

constexpr int databaseError = -2;

bool IsName(std::string_view name) { return !name.empty() && !name.starts_with('$') && !name.contains('.'); }

bool CanBeKept(const Json& value) {
    if (const Json::List* list = value.AsList()) return std::ranges::all_of(*list, &CanBeKept);
    return !value.AsTable() || std::ranges::all_of(*value.AsTable(), [](const JsonTable::Entry& member) {
        return IsName(member.key) && CanBeKept(member.value);
    });
}

// Whether all of these can be changed at once: none may lead through another one.
bool AreApart(const std::set<std::string>& paths) {
    return std::ranges::all_of(paths, [&](const std::string& path) {
        for (auto dot = path.find('.'); dot != std::string::npos; dot = path.find('.', dot + 1)) {
            if (paths.contains(path.substr(0, dot))) return false;
        }
        return std::ranges::all_of(Text::Split(path, '.'), &IsName);
    });
}

Json WithoutEmptyTables(const Json& value) {
    if (!value.AsTable()) return value;
    JsonTable filled;
    for (const auto& [name, member] : *value.AsTable()) {
        const Json kept = WithoutEmptyTables(member);
        if (!kept.AsTable() || kept.AsTable()->Count() > 0) filled[name] = kept;
    }
    return filled;
}

Json WithoutPrivatePart(const Json& document) {
    Json copy = Copy(document);
    copy.AsTable()->Erase("privateSettings");
    return copy;
}

Json GetSettings(CloudCall& call) {
    const Json& document = Documents(call)[call.userId];
    if (document.IsNull()) return JsonTable();
    Json kept = WithoutEmptyTables(document);
    for (const char* part : {"privateSettings", "publicSettings"}) TableIn(kept, part);
    return JsonTable{{"userSettings", std::move(kept)}};
}

Json Create(CloudCall& call) {
    const Json& told = call.body["userSettings"];
    if (!HasBothParts(told)) return Refuse(-7, "The document lacks a part");
    if (!CanBeKept(told)) return Refuse(databaseError, "A name holds a dot or a dollar sign, or is empty");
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
    answer.Set("userSettings", GetSettings(call)["userSettings"]);
    return answer;
}

Json Patch(CloudCall& call) {
    if (Json refusal = RefuseOldVersion(call); !refusal.IsNull()) return refusal;
    const Json &set = call.body["set"], &unset = call.body["unset"];
    std::set<std::string> changed;
    for (const Json* paths : {&set, &unset}) {
        for (const auto& [path, value] : paths->AsTable() ? *paths->AsTable() : JsonTable()) {
            if (!path.starts_with("privateSettings.") && !path.starts_with("publicSettings."))
                return Refuse(-9, "Only the two parts can be changed, not " + path);
            if (!changed.insert(path).second || !CanBeKept(value))
                return Refuse(databaseError, "This can't be changed: " + path);
        }
    }
    if (!AreApart(changed)) return Refuse(databaseError, "Updating one path would create a conflict at another");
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
