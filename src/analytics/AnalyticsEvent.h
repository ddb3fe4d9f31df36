// What modules report is an object of an event class. It names the event and its parameters once, beside its members:
//
//   struct GiftOpenedEvent : BasicEvent {
//       std::string gift;
//       std::optional<int> coins;
//       static void Describe(auto& type) {
//           type.template Extends<BasicEvent>().With(AnalyticsEvent{"giftOpened"});
//           type.Parameter("Gift", &GiftOpenedEvent::gift).Parameter("Coins", &GiftOpenedEvent::coins);
//       }
//   };
//
// Parameters are int, double, bool, text or a date, or optional ones of them. Their names and types make the columns in
// which they are stored for good: a change of them makes another schema.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Description.h"

struct AnalyticsEvent {
    std::string_view name;
};

// For the last argument of Parameter: an optional member that somebody else has to fill in time. When nobody does, that
// is reported.
inline constexpr int requiredParameter = 1;

// The columns of one event class.
struct EventDefinition {
    struct Parameter {
        const Member* member;
        const TypeInfo* owner;  // the class that declares it
        std::string column;     // "i_param1"
    };

    const TypeInfo* type;
    std::string_view name;
    std::vector<Parameter> parameters;  // by name, whatever their case
    std::string schemaHash;

    // Made at the first call. Throws when the class has no event name, or too many parameters of one type.
    static const EventDefinition& Of(const TypeInfo& type);
};
