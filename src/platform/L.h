// The texts of the game. They are written in English where they are used, with places such as {0} that the caller
// fills:
//
//   label.SetText(Text::Fill(L::Get("Level {0}"), {std::to_string(number)}));
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "base/DateTime.h"
#include "platform/LanguageCode.h"
#include "platform/StringFormatter.h"

class ILocalizationRuntime;

namespace L {

// Boot sets it. Tests that show texts set a plain LocalizationRuntime.
void SetRuntime(std::shared_ptr<ILocalizationRuntime> runtime);

std::string Get(std::string_view sourceText, std::string_view context = {});
LanguageCode CurrentLanguageCode();

std::string FormatNumber(std::int64_t number);
std::string FormatDateTimeAsShortDate(DateTime date);
std::string FormatSecondsAsColumnSeparated(int totalSeconds, std::string_view timesUpText,
                                           TimeFormatOptions options = TimeFormatOptions::None);
std::string FormatSecondsAsColumnSeparated(int totalSeconds, std::string_view timesUpText, bool areDaysAllowed);

}  // namespace L
