#include "platform/L.h"

#include "base/Errors.h"
#include "platform/LocalizationRuntime.h"

namespace {

std::shared_ptr<ILocalizationRuntime> current;

ILocalizationRuntime& Current() {
    if (!current) Fail("LocalizationRuntime is null! Did you call LocalizationSystemBuilder.Build during boot?");
    return *current;
}

}  // namespace

void L::SetRuntime(std::shared_ptr<ILocalizationRuntime> runtime) { current = std::move(runtime); }

std::string L::Get(std::string_view sourceText, std::string_view context) { return Current().Get(sourceText, context); }
LanguageCode L::CurrentLanguageCode() { return Current().CurrentLanguageCode(); }

std::string L::FormatNumber(std::int64_t number) {
    return Current().StringFormatter().FormatNumberAsIntegerWithThousandSeparators(number);
}
std::string L::FormatDateTimeAsShortDate(DateTime date) {
    return Current().StringFormatter().FormatDateTimeAsShortDate(date);
}
std::string L::FormatSecondsAsColumnSeparated(int totalSeconds, std::string_view timesUpText,
                                              TimeFormatOptions options) {
    return Current().StringFormatter().FormatSecondsAsColumnSeparated(totalSeconds, timesUpText, options);
}
std::string L::FormatSecondsAsColumnSeparated(int totalSeconds, std::string_view timesUpText, bool areDaysAllowed) {
    return FormatSecondsAsColumnSeparated(
        totalSeconds, timesUpText,
        areDaysAllowed ? TimeFormatOptions::None : TimeFormatOptions::DisallowDaysFormatting);
}
