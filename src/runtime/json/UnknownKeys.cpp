/*
 * Compares a Json tree with the type that is to read it, and logs each key that no member claims.
 * ReportUnknownKeys() checks one table and hands its members to Report(), which calls back for
 * records, so both descend together and the path grows with them.
 */
#include "runtime/UnknownKeys.h"

#include "base/DidYouMean.h"
#include "base/Log.h"
#include "runtime/json/JsonForms.h"

namespace {

void Report(const ValueType& type, const Json& json, const std::string& place) {
    switch (type.kind) {
        case ValueType::Kind::Record:
            return ReportUnknownKeys(static_cast<const RecordType&>(type).Type(), json, place);
        case ValueType::Kind::Optional:
            return Report(static_cast<const OptionalType&>(type).Element(), json, place);
        case ValueType::Kind::List:
            // A value that is no list gives an empty loop. Elements share the path of their list,
            // without an index.
            for (const Json& element : json.AsList() ? *json.AsList() : Json::List())
                Report(static_cast<const ListType&>(type).Element(), element, place);
            return;
        case ValueType::Kind::Dictionary:
            for (const auto& [key, element] : json.AsTable() ? *json.AsTable() : JsonTable())
                Report(static_cast<const DictionaryType&>(type).Element(), element, place + "/" + key);
            return;
        default:
            // Shared and custom values end up here too, so keys inside them go unreported.
            return;
    }
}

}  // namespace

void ReportUnknownKeys(const TypeInfo& type, const Json& record, std::string_view name) {
    std::vector<std::string_view> known;
    type.ForEach(&TypeInfo::json, nullptr, [&](const Member& member, void*) { known.push_back(member.name); });
    for (const auto& [key, value] : record.AsTable() ? *record.AsTable() : JsonTable()) {
        // The type key belongs to no member, but isn't unknown either.
        if (std::ranges::find(known, key) == known.end() && key != typeKey)
            Log::Info("nothing reads '{}' in {}{}", key, name, DidYouMean(key, known));
    }
    type.ForEach(&TypeInfo::json, nullptr, [&](const Member& member, void*) {
        Report(*member.type, record[member.name], fmt::format("{}/{}", name, member.name));
    });
}
