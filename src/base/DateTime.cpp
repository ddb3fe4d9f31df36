#include "base/DateTime.h"

#include <chrono>
#include <ctime>

#include <fmt/format.h>

#include "base/SystemClock.h"

namespace {

constexpr std::int64_t unixEpochTicks = 621'355'968'000'000'000;  // of 1 January 1970
constexpr auto perSecond = TimeSpan::ticksPerSecond;
constexpr std::string_view isoFormat = "yyyy-MM-dd HH:mm:ss";

std::int64_t DaysFromCivil(int year, int month, int day) {
    return std::chrono::sys_days(std::chrono::year(year) / month / day).time_since_epoch().count();
}

std::int64_t FloorToSeconds(std::int64_t ticks) {
    const std::int64_t seconds = ticks / perSecond;
    return ticks % perSecond < 0 ? seconds - 1 : seconds;
}

}  // namespace

DateTime DateTime::UtcNow() {
    const auto now = SystemClock::Now().time_since_epoch();
    return {unixEpochTicks +
                std::chrono::duration_cast<std::chrono::duration<std::int64_t, std::ratio<1, perSecond>>>(now).count(),
            Kind::Utc};
}

DateTime DateTime::Now() { return UtcNow().ToLocal(); }

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second, Kind kind) {
    return {unixEpochTicks + (DaysFromCivil(year, month, day) * 86400 + hour * 3600 + minute * 60 + second) * perSecond,
            kind};
}

DateTime DateTime::FromUnixSeconds(std::int64_t seconds, Kind kind) {
    return {unixEpochTicks + seconds * perSecond, kind};
}

double DateTime::ToUnixSeconds() const { return static_cast<double>(ticks - unixEpochTicks) / perSecond; }

DateTime DateTime::ToUtc() const {
    if (kind == Kind::Utc) return *this;
    const Parts parts = GetParts();
    std::tm local{};
    local.tm_year = parts.year - 1900, local.tm_mon = parts.month - 1, local.tm_mday = parts.day;
    local.tm_hour = parts.hour, local.tm_min = parts.minute, local.tm_sec = parts.second;
    local.tm_isdst = -1;
    const std::int64_t fraction = ticks - unixEpochTicks - FloorToSeconds(ticks - unixEpochTicks) * perSecond;
    return {unixEpochTicks + static_cast<std::int64_t>(std::mktime(&local)) * perSecond + fraction, Kind::Utc};
}

DateTime DateTime::ToLocal() const {
    if (kind == Kind::Local) return *this;
    const auto seconds = static_cast<std::time_t>(FloorToSeconds(ticks - unixEpochTicks));
    std::tm local{};
    localtime_r(&seconds, &local);
    return {ticks + local.tm_gmtoff * perSecond, Kind::Local};
}

DateTime::Parts DateTime::GetParts() const {
    const std::int64_t seconds = FloorToSeconds(ticks - unixEpochTicks);
    const std::int64_t days = seconds >= 0 ? seconds / 86400 : -((86399 - seconds) / 86400);
    const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(days))};
    const int rest = static_cast<int>(seconds - days * 86400);
    return {static_cast<int>(date.year()),
            static_cast<int>(static_cast<unsigned>(date.month())),
            static_cast<int>(static_cast<unsigned>(date.day())),
            rest / 3600,
            rest / 60 % 60,
            rest % 60};
}

std::string DateTime::Format(std::string_view format) const {
    const Parts parts = GetParts();
    std::string text;
    for (std::size_t i = 0; i < format.size();) {
        const char letter = format[i];
        const auto end = std::min(format.find_first_not_of(letter, i), format.size());
        const int count = static_cast<int>(end - i);
        const auto add = [&](int value) { text += fmt::format("{:0{}}", value, count); };
        i = end;
        switch (letter) {
            case 'y':
                add(count == 2 ? parts.year % 100 : parts.year);
                break;
            case 'M':
                add(parts.month);
                break;
            case 'd':
                add(parts.day);
                break;
            case 'H':
                add(parts.hour);
                break;
            case 'h':
                add((parts.hour + 11) % 12 + 1);
                break;
            case 'm':
                add(parts.minute);
                break;
            case 's':
                add(parts.second);
                break;
            case 't':
                text += std::string_view(parts.hour < 12 ? "AM" : "PM").substr(0, static_cast<std::size_t>(count));
                break;
            case 'f':
                text += fmt::format("{:07}", (ticks % perSecond + perSecond) % perSecond)
                            .substr(0, static_cast<std::size_t>(std::min(count, 7)));
                break;
            case '\'': {
                const auto close = std::min(format.find('\'', i), format.size());
                text += format.substr(i, close - i);
                i = std::min(close + 1, format.size());
                break;
            }
            default:
                text.append(static_cast<std::size_t>(count), letter);
        }
    }
    return text;
}

std::optional<DateTime> DateTime::Parse(std::string_view text, std::string_view format, Kind kind) {
    Parts parts{1, 1, 1, 0, 0, 0};
    std::size_t at = 0;
    bool isAfternoon = false, isHalfDay = false;
    for (std::size_t i = 0; i < format.size();) {
        const char letter = format[i];
        const auto end = std::min(format.find_first_not_of(letter, i), format.size());
        const std::size_t count = end - i;
        i = end;
        int* part = letter == 'y'                    ? &parts.year
                    : letter == 'M'                  ? &parts.month
                    : letter == 'd'                  ? &parts.day
                    : letter == 'H' || letter == 'h' ? &parts.hour
                    : letter == 'm'                  ? &parts.minute
                    : letter == 's'                  ? &parts.second
                                                     : nullptr;
        if (letter == 't') {
            if (at >= text.size()) return std::nullopt;
            isHalfDay = true, isAfternoon = text[at] == 'P';
            at += count;
        } else if (part) {
            // A single letter of the pattern reads one or two digits; several letters read exactly as many digits.
            std::size_t digits = 0;
            int value = 0;
            while (at + digits < text.size() && digits < std::max<std::size_t>(count, 2) && text[at + digits] >= '0' &&
                   text[at + digits] <= '9')
                value = value * 10 + (text[at + digits++] - '0');
            if (digits == 0 || (count > 1 && digits != count)) return std::nullopt;
            at += digits;
            *part = letter == 'y' && count == 2 ? 2000 + value : value;
        } else {
            if (text.substr(at, count) != std::string(count, letter)) return std::nullopt;
            at += count;
        }
    }
    if (isHalfDay) parts.hour = parts.hour % 12 + (isAfternoon ? 12 : 0);
    const std::chrono::year_month_day date = std::chrono::year(parts.year) / parts.month / parts.day;
    if (at != text.size() || !date.ok() || parts.year < 1 || parts.hour > 23 || parts.minute > 59 || parts.second > 59)
        return std::nullopt;
    return Of(parts.year, parts.month, parts.day, parts.hour, parts.minute, parts.second, kind);
}

std::optional<DateTime> DateTime::ParseAny(std::string_view text) {
    constexpr std::size_t dateLength = 10, timeLength = 8;
    std::optional<DateTime> date = Parse(text.substr(0, dateLength), text.contains('/') ? "MM/dd/yyyy" : "yyyy-MM-dd");
    text.remove_prefix(std::min(dateLength, text.size()));
    if (!date || text.empty()) return date;

    if (text.front() != ' ' && text.front() != 'T') return std::nullopt;
    const std::optional<DateTime> time = Parse(text.substr(1, timeLength), "HH:mm:ss");
    if (!time) return std::nullopt;
    date->ticks += time->ticks;
    text.remove_prefix(1 + timeLength);

    if (text.starts_with('.')) {
        std::int64_t unit = perSecond;
        for (text.remove_prefix(1); !text.empty() && text.front() >= '0' && text.front() <= '9'; text.remove_prefix(1))
            date->ticks += (text.front() - '0') * (unit /= 10);
    }
    if (text.empty()) return date;

    date->kind = Kind::Utc;
    if (text == "Z") return date;
    const std::optional<DateTime> offset = Parse(text.substr(1), text.contains(':') ? "HH:mm" : "HHmm");
    if (!offset || (text.front() != '+' && text.front() != '-')) return std::nullopt;
    date->ticks += text.front() == '+' ? -offset->ticks : offset->ticks;
    return date;
}

bool ValueTypeFor<DateTime>::ParseText(DateTime& value, std::string_view text) const {
    const auto parsed = DateTime::Parse(text, isoFormat);
    if (parsed) value = *parsed;
    return parsed.has_value();
}

std::string ValueTypeFor<DateTime>::PrintText(const DateTime& value) const { return value.Format(isoFormat); }
