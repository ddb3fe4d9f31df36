#include "platform/LocalizationRuntime.h"

#include <algorithm>
#include <cctype>
#include <set>

#include "base/Log.h"
#include "base/Text.h"
#include "platform/localization/EastAsianFormatters.h"
#include "runtime/VantrelLogger.h"

namespace {

constexpr std::string_view category = "Localization";

// Writes to the log which text has no translation, once for each. This is for developers who have written a new text.
void TellThatItLacks(LanguageCode language, const std::string& text) {
    static std::set<std::string> known;
    const bool hasWords = std::ranges::any_of(text, [](unsigned char letter) { return std::isalpha(letter); });
    if (hasWords && known.insert(text).second) Log::Info("{}.txt has no '{}'", NameOf(language), text);
}

}  // namespace

LanguageCode ParseLanguageCodeString(std::string_view text) {
    const std::string name = Text::ToUpper(text);
    for (const EnumerationMember& member : enumerationMembers<LanguageCode>) {
        if (member.name == name) return static_cast<LanguageCode>(member.value);
    }
    return LanguageCode::N;
}

LanguageCode DetectLanguage(std::string_view deviceLanguage, std::string_view countryCode) {
    const auto known = ParseLanguageCodeString(deviceLanguage);
    // Systems name Norwegian by its written forms.
    const auto language = deviceLanguage == "nb" || deviceLanguage == "nn" ? LanguageCode::NO : known;
    // Chinese is written in two ways, and the country tells which.
    if (language == LanguageCode::ZH && (countryCode == "CN" || countryCode == "SG")) return LanguageCode::ZH_HANS;
    if (language == LanguageCode::ZH && !countryCode.empty()) return LanguageCode::ZH_HANT;
    const auto regional = ParseLanguageCodeString(fmt::format("{}_{}", NameOf(language), countryCode));
    return regional == LanguageCode::N ? language : regional;
}

std::vector<LanguageCode> CreateLanguagePriorityList(LanguageCode desired) {
    std::vector<LanguageCode> list;
    const std::string_view name = NameOf(desired);
    const auto general = ParseLanguageCodeString(name.substr(0, name.find('_')));
    for (const LanguageCode language : {desired, general == LanguageCode::N ? desired : general, LanguageCode::EN}) {
        if (std::ranges::find(list, language) == list.end()) list.push_back(language);
    }
    return list;
}

LocalizationRuntime::LocalizationRuntime(LanguageCode desired, TranslationReader builtIn)
    : desired(desired), builtIn(std::move(builtIn)) {
    AddFormatter(std::make_shared<ChineseWordWrappingFormatter>());
    AddFormatter(std::make_shared<JapaneseWordWrappingFormatter>());
}

std::optional<TranslationStore> LocalizationRuntime::LoadFirst(const TranslationReader& read) {
    if (!read) return std::nullopt;
    const auto keys = read("Keys.json");
    if (!keys) return std::nullopt;
    for (const LanguageCode language : CreateLanguagePriorityList(desired)) {
        const auto texts = read(fmt::format("{}.json", NameOf(language)));
        auto loaded = texts ? TranslationStore::Read(language, *keys, *texts) : std::nullopt;
        // The present translation is better than those further down the list.
        if (!loaded && translations && language == current) break;
        if (!loaded) continue;
        current = language;
        formatter.SetCulture(language);
        VantrelLogger::Info(category, [&] { return fmt::format("Loaded language {}", NameOf(language)); });
        return loaded;
    }
    return std::nullopt;
}

void LocalizationRuntime::LoadBestFittingTranslations() { translations = LoadFirst(builtIn); }

void LocalizationRuntime::UpdateTranslations(const TranslationReader& read) {
    auto newer = LoadFirst(read);
    if (!newer) return;
    if (translations)
        translations->Merge(*newer);
    else
        translations = std::move(newer);
}

std::string LocalizationRuntime::Get(std::string_view sourceText, std::string_view context) {
    std::string text(sourceText);
    if (translations) {
        const std::string key = GenerateTranslationKey(sourceText, context);
        if (translations->IsTranslated(current, key))
            text = translations->GetTranslation(current, key);
        else if (current != LanguageCode::EN)
            TellThatItLacks(current, text);
    }
    for (const auto& languageFormatter : formatters) {
        if (languageFormatter->DoesApplyToLanguage(current)) text = languageFormatter->ApplyFormatting(text);
    }
    return text;
}
