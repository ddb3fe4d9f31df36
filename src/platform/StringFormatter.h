#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/DateTime.h"
#include "platform/LanguageCode.h"

struct StringFormattingOptions {
    std::optional<char> thousandSeparatorOverride;
};

enum class TimeFormatOptions : int {
    None = 0,
    DisallowDaysFormatting = 1,
    HideHoursIfZero = 2,
    DetailedDaysFormatting = 4,
    All = 3
};

// Writes numbers, dates and durations as the current language does.
class StringFormatter {
public:
    void SetCulture(LanguageCode language);
    void ApplyFormatOptions(StringFormattingOptions given) { options = given; }

    std::string FormatNumberAsIntegerWithThousandSeparators(std::int64_t number) const;
    std::string FormatDateTimeAsShortDate(DateTime date) const;
    // A countdown: "2 days", "25:00:00", "00:59"; the other text once the time is up.
    std::string FormatSecondsAsColumnSeparated(int totalSeconds, std::string_view timesUpText,
                                               TimeFormatOptions options) const;

private:
    LanguageCode language = LanguageCode::N;
    StringFormattingOptions options;
};
