/*
 * Turns the description of an event type into the definition that says which numbered column each
 * parameter goes to. EventDefinition::Of looks in its cache first and otherwise calls Make, which
 * gathers the parameters, sorts them, numbers them per kind of value and finally hashes the
 * result.
 */
#include <algorithm>
#include <map>

#include "analytics/AnalyticsEvent.h"
#include "base/DateTime.h"
#include "base/Errors.h"
#include "base/Text.h"
#include "runtime/Codecs.h"

namespace {

struct ColumnKind {
    std::string_view prefix;
    int limit;
};

// Types are compared by the address of their descriptor. An optional value shares the columns of
// its element type; the cast to OptionalType is valid only after the check of the kind.
ColumnKind ColumnOf(const ValueType& type) {
    const bool isOptional = type.kind == ValueType::Kind::Optional;
    const ValueType& plain = isOptional ? static_cast<const OptionalType&>(type).Element() : type;
    if (&plain == &ValueTypeOf<int>()) return {"i_param", 100};
    if (&plain == &ValueTypeOf<double>()) return {"f_param", 50};
    if (&plain == &ValueTypeOf<bool>()) return {"b_param", 50};
    if (&plain == &ValueTypeOf<DateTime>()) return {"ts_param", 50};
    if (&plain == &ValueTypeOf<std::string>()) return {"s_param", 100};
    Fail("Invalid event parameter value type {}", type.name);
}

// Must run after the columns are assigned, since they are part of the text. A "newPlayer" event
// with its one parameter ends in ",versionCode,store=s_param1,v3".
std::string HashSchema(const EventDefinition& definition) {
    std::string basis(definition.name);
    basis += ",eventName,eventTimestamp,userId,sessionId,platform,versionName,versionCode";
    for (const auto& parameter : definition.parameters)
        basis += fmt::format(",{}={}", Text::ToLower(parameter.member->name), parameter.column);
    return Codecs::ToHex(Codecs::Md5(basis + ",v3"));
}

EventDefinition Make(const TypeInfo& type) {
    const AnalyticsEvent* event = type.Find<AnalyticsEvent>();
    if (!event) Fail("Missing AnalyticsEvent on event object. EventType={}", type.fullName);
    EventDefinition definition{&type, event->name, {}, {}};
    // Parameters of the base types belong to the event too and share its numbering.
    for (const TypeInfo* owner = &type; owner; owner = owner->base) {
        for (const Member& member : owner->parameters) definition.parameters.push_back({&member, owner, {}});
    }
    // Sorting makes the numbers independent of the order of declaration. For "gameStarted" this
    // gives ColdBooted b_param1, IsFirstSession b_param2, PackageName s_param1 and Store s_param2.
    // A new parameter moves those of its kind that sort after it.
    std::ranges::sort(definition.parameters, {},
                      [](const auto& parameter) { return Text::ToLower(parameter.member->name); });
    std::map<std::string_view, int> counts;
    for (auto& parameter : definition.parameters) {
        const ColumnKind column = ColumnOf(*parameter.member->type);
        const int number = ++counts[column.prefix];
        // Numbers start at 1, so the 100th int still fits and the 101st fails.
        if (number > column.limit)
            Fail("{} has more than {} parameters of the type {}", type.fullName, column.limit,
                 parameter.member->type->name);
        parameter.column = fmt::format("{}{}", column.prefix, number);
    }
    definition.schemaHash = HashSchema(definition);
    return definition;
}

}  // namespace

// References stay valid while more types are added, because a std::map doesn't move its entries.
const EventDefinition& EventDefinition::Of(const TypeInfo& type) {
    static std::map<const TypeInfo*, EventDefinition> definitions;
    auto found = definitions.find(&type);
    if (found == definitions.end()) found = definitions.emplace(&type, Make(type)).first;
    return found->second;
}
