#include "platform/StringFormatter.h"

#include <algorithm>

#include "base/Text.h"
#include "platform/L.h"

namespace {

struct Culture {
    LanguageCode language;
    std::string_view groupSeparator, negativeSign, shortDate;
};

constexpr Culture american{LanguageCode::EN, ",", "-", "M/d/yyyy"};
constexpr Culture cultures[] = {
    {LanguageCode::N, ",", "-", "MM/dd/yyyy"},  // before a language is known
    {LanguageCode::PT_BR, ".", "-", "dd/MM/yyyy"},   {LanguageCode::EN_GB, ",", "-", "dd/MM/yyyy"},
    {LanguageCode::DA, ".", "-", "dd.MM.yyyy"},      {LanguageCode::DE, ".", "-", "dd.MM.yyyy"},
    {LanguageCode::ES, ".", "-", "dd/MM/yyyy"},      {LanguageCode::FR, "\u202F", "-", "dd/MM/yyyy"},
    {LanguageCode::IT, ".", "-", "dd/MM/yyyy"},      {LanguageCode::NO, "\u00A0", "\u2212", "dd.MM.yyyy"},
    {LanguageCode::PL, "\u00A0", "-", "dd.MM.yyyy"}, {LanguageCode::SV, "\u00A0", "\u2212", "yyyy-MM-dd"},
    {LanguageCode::TR, ".", "-", "dd.MM.yyyy"},      {LanguageCode::NL, ".", "-", "dd-MM-yyyy"},
};

const Culture& CultureOf(LanguageCode language) {
    const auto found = std::ranges::find(cultures, language, &Culture::language);
    return found == std::end(cultures) ? american : *found;
}

constexpr int daySeconds = 86400;

}  // namespace

void StringFormatter::SetCulture(LanguageCode given) { language = given; }

std::string StringFormatter::FormatNumberAsIntegerWithThousandSeparators(std::int64_t number) const {
    const Culture& culture = CultureOf(language);
    const std::string separator = options.thousandSeparatorOverride ? std::string(1, *options.thousandSeparatorOverride)
                                                                    : std::string(culture.groupSeparator);
    const std::string digits =
        fmt::format("{}", number < 0 ? 0 - static_cast<std::uint64_t>(number) : static_cast<std::uint64_t>(number));
    std::string text(number < 0 ? culture.negativeSign : "");
    for (std::size_t i = 0; i < digits.size(); ++i) {
        if (i > 0 && (digits.size() - i) % 3 == 0) text += separator;
        text += digits[i];
    }
    return text;
}

std::string StringFormatter::FormatDateTimeAsShortDate(DateTime date) const {
    return date.Format(CultureOf(language).shortDate);
}

std::string StringFormatter::FormatSecondsAsColumnSeparated(int total, std::string_view timesUpText,
                                                            TimeFormatOptions format) const {
    const auto has = [format](TimeFormatOptions flag) {
        return (static_cast<int>(format) & static_cast<int>(flag)) != 0;
    };
    if (total < 1) return std::string(timesUpText);
    const int days = total / daySeconds, hours = total / 3600, minutes = total / 60 % 60, seconds = total % 60;
    if (days > 0 && !has(TimeFormatOptions::DisallowDaysFormatting)) {
        if (has(TimeFormatOptions::DetailedDaysFormatting)) {
            const std::string dayText = fmt::format("{}{}", days, L::Get("d"));
            return hours % 24 == 0 ? dayText : fmt::format("{} {}{}", dayText, hours % 24, L::Get("h"));
        }
        return days == 1 ? L::Get("1 day") : fmt::format("{}{}", days, L::Get(" days"));
    }
    if (hours == 0 && has(TimeFormatOptions::HideHoursIfZero)) return fmt::format("{:02}:{:02}", minutes, seconds);
    return fmt::format("{:02}:{:02}:{:02}", hours, minutes, seconds);
}
