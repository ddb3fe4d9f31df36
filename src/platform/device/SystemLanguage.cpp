#include "base/Text.h"
#include "platform/LocalizationRuntime.h"
#include "platform/SystemInfo.h"

std::string ISystemInfo::GetSystemLanguage() const {
    constexpr std::pair<std::string_view, std::string_view> names[] = {
        {"af", "Afrikaans"},     {"ar", "Arabic"},        {"eu", "Basque"},        {"be", "Belarusian"},
        {"bg", "Bulgarian"},     {"ca", "Catalan"},       {"cs", "Czech"},         {"da", "Danish"},
        {"nl", "Dutch"},         {"en", "English"},       {"et", "Estonian"},      {"fo", "Faroese"},
        {"fi", "Finnish"},       {"fr", "French"},        {"de", "German"},        {"el", "Greek"},
        {"he", "Hebrew"},        {"hu", "Hungarian"},     {"is", "Icelandic"},     {"id", "Indonesian"},
        {"it", "Italian"},       {"ja", "Japanese"},      {"ko", "Korean"},        {"lv", "Latvian"},
        {"lt", "Lithuanian"},    {"no", "Norwegian"},     {"nb", "Norwegian"},     {"nn", "Norwegian"},
        {"pl", "Polish"},        {"pt", "Portuguese"},    {"ro", "Romanian"},      {"ru", "Russian"},
        {"sr", "SerboCroatian"}, {"hr", "SerboCroatian"}, {"bs", "SerboCroatian"}, {"sk", "Slovak"},
        {"sl", "Slovenian"},     {"es", "Spanish"},       {"sv", "Swedish"},       {"th", "Thai"},
        {"tr", "Turkish"},       {"uk", "Ukrainian"},     {"vi", "Vietnamese"}};
    const std::string_view language = Text::Split(Facts().locale, '_').front();
    if (language == "zh")
        return DetectLanguage(language, Facts().countryCode) == LanguageCode::ZH_HANT ? "ChineseTraditional"
                                                                                      : "ChineseSimplified";
    for (const auto& [code, name] : names) {
        if (code == language) return std::string(name);
    }
    return "Unknown";
}
