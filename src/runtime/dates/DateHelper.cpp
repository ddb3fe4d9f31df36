/*
 * Converts between dates, day and hour numbers and texts. The numbers count from one fixed local
 * midnight and are cut to whole units, toward zero. Texts that can't be read give a default
 * DateTime in GetDateTimeFromString, but an error in ParseDateTimeCultureSafe.
 */
#include "runtime/DateHelper.h"

#include <cmath>

#include "base/Errors.h"

namespace {

const DateTime referenceTime = DateTime::Of(2014, 1, 1, 0, 0, 0, DateTime::Kind::Local);

}  // namespace

int DateHelper::GetDayId() { return GetDayIdFromDate(DateTime::Now()); }
int DateHelper::GetDayIdFromDate(DateTime date) { return static_cast<int>((date - referenceTime).TotalDays()); }
DateTime DateHelper::GetLocalTimeFromDayId(int dayId) { return referenceTime + TimeSpan::FromDays(dayId); }
int DateHelper::GetHourId() { return static_cast<int>((DateTime::Now() - referenceTime).TotalHours()); }

// Counts full spans of 24 hours, not midnights: from 23:00 to 1:00 the next day is 0. The result
// is negative when the second date is earlier and absolute is false.
int DateHelper::DifferenceInDays(DateTime first, DateTime second, bool absolute) {
    const int days = static_cast<int>((second - first).TotalDays());
    return absolute ? std::abs(days) : days;
}

DateTime DateHelper::DefaultTime() { return DateTime::Of(2000, 1, 1); }
DateTime DateHelper::GetDateTimeFromString(std::string_view text, std::string_view format) {
    return DateTime::Parse(text, format).value_or(DateTime());
}
// Rounds down, also before 1970: half a second before it gives -1.
double DateHelper::GetUnixTimestampFromDateTime(DateTime date) { return std::floor(date.ToUtc().ToUnixSeconds()); }

// Accepts any separators by replacing those of the format, and the characters at their places in
// the text, with underscores. "2014.01.15" with "yyyy-MM-dd" is parsed as "2014_01_15" with
// "yyyy_MM_dd". Only digits are taken over, so names of months can't be read, and other text after
// the last field is ignored.
DateTime DateHelper::ParseDateTimeCultureSafe(std::string_view text, std::string_view format) {
    constexpr std::string_view letters = "dfFghHKmMstyz";
    std::string plainText, plainFormat;
    std::size_t at = 0;
    for (const char letter : format) {
        if (letters.find(letter) == std::string_view::npos) {
            plainText += '_', plainFormat += '_';
            ++at;
            continue;
        }
        // The first letter of a field takes all its digits; the letters after it find none left.
        plainFormat += letter;
        while (at < text.size() && text[at] >= '0' && text[at] <= '9') plainText += text[at++];
    }
    const auto date = DateTime::Parse(plainText, plainFormat);
    if (!date) Fail("'{}' is no date of the form '{}'", text, format);
    return *date;
}

std::string DateHelper::GetPrettyDate(DateTime date, DateTime now) {
    const TimeSpan passed = now - date;
    const int days = static_cast<int>(passed.TotalDays()), seconds = static_cast<int>(passed.TotalSeconds());
    // A date less than a day ahead still has 0 days, and ends as "just now" below.
    if (days < 0 || days > 30) return {};
    if (days == 1) return "yesterday";
    // Weeks are rounded up: 10 days give (10 + 6) / 7 = 2. This must come before the test for more
    // than one day, which would catch these too.
    if (days >= 7) return fmt::format("{} weeks ago", (days + 6) / 7);
    if (days > 1) return fmt::format("{} days ago", days);
    // From here on less than a day has passed. The steps at 120 and 7200 seconds keep "1 minute"
    // and "1 hour" in the singular.
    if (seconds < 60) return "just now";
    if (seconds < 120) return "1 minute ago";
    if (seconds < 3600) return fmt::format("{} minutes ago", seconds / 60);
    if (seconds < 7200) return "1 hour ago";
    return fmt::format("{} hours ago", seconds / 3600);
}
