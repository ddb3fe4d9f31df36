#pragma once

#include <array>
#include <optional>
#include <source_location>
#include <string>

#include "analytics/AnalyticsEvent.h"

// A problem that a module has handled, and that somebody should mend. The name tells the place that reports it.
struct ClientErrorEvent {
    std::string errorName;
    std::string stackTrace;
    std::optional<std::string> exception;
    std::optional<std::string> data0, data1, data2, data3, data4, data5;  // whatever doesn't belong into the name

    // With the place of the call for a stack trace.
    static ClientErrorEvent Here(std::string errorName, std::optional<std::string> data0 = {},
                                 std::optional<std::string> data1 = {}, std::optional<std::string> data2 = {},
                                 std::optional<std::string> data3 = {},
                                 std::source_location place = std::source_location::current()) {
        return {.errorName = std::move(errorName),
                .stackTrace = std::string(place.file_name()) + ":" + std::to_string(place.line()) + " in " +
                              place.function_name(),
                .data0 = std::move(data0),
                .data1 = std::move(data1),
                .data2 = std::move(data2),
                .data3 = std::move(data3)};
    }

    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"clientError"})
            .Parameter("errorName", &ClientErrorEvent::errorName)
            .Parameter("stackTrace", &ClientErrorEvent::stackTrace);
        type.Parameter("exception", &ClientErrorEvent::exception)
            .Parameter("data0", &ClientErrorEvent::data0)
            .Parameter("data1", &ClientErrorEvent::data1);
        type.Parameter("data2", &ClientErrorEvent::data2)
            .Parameter("data3", &ClientErrorEvent::data3)
            .Parameter("data4", &ClientErrorEvent::data4);
        type.Parameter("data5", &ClientErrorEvent::data5);
    }
};
