#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/ValueTypes.h"

// A span of time in ticks of 100 ns.
struct TimeSpan {
    static constexpr std::int64_t ticksPerSecond = 10'000'000;

    std::int64_t ticks = 0;

    static constexpr TimeSpan FromSeconds(double seconds) {
        return {static_cast<std::int64_t>(seconds * ticksPerSecond)};
    }
    static constexpr TimeSpan FromDays(double days) { return FromSeconds(days * 86400); }
    constexpr double TotalSeconds() const { return static_cast<double>(ticks) / ticksPerSecond; }
    constexpr double TotalHours() const { return TotalSeconds() / 3600; }
    constexpr double TotalDays() const { return TotalSeconds() / 86400; }
    auto operator<=>(const TimeSpan&) const = default;
};

// A date and time of day, counted in ticks from the first of January of year 1. Whether it is meant in UTC or local
// time goes with it, but doesn't count when dates are compared. Without a value it is the earliest date.
struct DateTime {
    enum class Kind { Unspecified, Utc, Local };

    std::int64_t ticks = 0;
    Kind kind = Kind::Unspecified;

    static DateTime UtcNow();
    static DateTime Now();
    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
                       Kind kind = Kind::Unspecified);
    static DateTime FromUnixSeconds(std::int64_t seconds, Kind kind = Kind::Utc);

    // A date that isn't marked UTC is taken as local time.
    DateTime ToUtc() const;
    DateTime ToLocal() const;
    double ToUnixSeconds() const;  // of the date as it stands

    struct Parts {
        int year, month, day, hour, minute, second;
    };
    Parts GetParts() const;

    // With letters as in "yyyy-MM-dd HH:mm:ss" (y M d H h m s f t); anything else, and what stands in single quotes, is
    // text.
    std::string Format(std::string_view format) const;
    static std::optional<DateTime> Parse(std::string_view text, std::string_view format, Kind kind = Kind::Unspecified);
    // As programs write dates: "02/29/2024 13:05:09" or "2024-02-29T13:05:09.25+02:00", also without time, fraction or
    // zone. One with a zone becomes UTC.
    static std::optional<DateTime> ParseAny(std::string_view text);

    friend DateTime operator+(DateTime date, TimeSpan span) { return {date.ticks + span.ticks, date.kind}; }
    friend DateTime operator-(DateTime date, TimeSpan span) { return {date.ticks - span.ticks, date.kind}; }
    friend TimeSpan operator-(DateTime a, DateTime b) { return {a.ticks - b.ticks}; }
    friend bool operator==(DateTime a, DateTime b) { return a.ticks == b.ticks; }
    friend auto operator<=>(DateTime a, DateTime b) { return a.ticks <=> b.ticks; }
};

// Written "yyyy-MM-dd HH:mm:ss" in templates and data assets.
template <>
struct ValueTypeFor<DateTime> final : TextFormType<DateTime> {
    bool ParseText(DateTime& value, std::string_view text) const override;
    std::string PrintText(const DateTime& value) const override;
};
