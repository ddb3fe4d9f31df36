#include "platform/TranslationStore.h"

#include "base/Log.h"
#include "base/Text.h"
#include "runtime/Codecs.h"
#include "runtime/Json.h"

std::string GenerateTranslationKey(std::string_view sourceText, std::string_view context) {
    return Codecs::ToUpperHex(Codecs::Md5(std::string(context).append(sourceText)));
}

std::optional<TranslationStore> TranslationStore::Read(LanguageCode language, std::string_view keys,
                                                       std::string_view texts) {
    const Json keyJson = Json::Parse(keys), textJson = Json::Parse(texts);
    const Json::List* keyList = keyJson.AsList();
    const Json::List* textList = textJson.AsList();
    if (!keyList || !textList || textList->size() < keyList->size()) {
        Log::Warning("the translations {} don't belong to their list of keys", NameOf(language));
        return std::nullopt;
    }
    TranslationStore store;
    for (std::size_t i = 0; i < keyList->size(); ++i) {
        const std::string* const text = (*textList)[i].AsText();
        if (text && !Text::Trim(*text).empty())  // otherwise an older translation stays
            store.SetTranslation(language, (*keyList)[i].ToText(), *text);
    }
    return store;
}

void TranslationStore::SetTranslation(LanguageCode language, const std::string& key, std::string translation) {
    translations[language][key] = std::move(translation);
}

std::string TranslationStore::GetTranslation(LanguageCode language, const std::string& key) const {
    const auto texts = translations.find(language);
    if (texts == translations.end()) return {};
    const auto text = texts->second.find(key);
    return text == texts->second.end() ? std::string() : text->second;
}

bool TranslationStore::IsTranslated(LanguageCode language, const std::string& key) const {
    return !Text::Trim(GetTranslation(language, key)).empty();
}

void TranslationStore::Merge(const TranslationStore& other) {
    for (const auto& [language, texts] : other.translations) {
        for (const auto& [key, text] : texts) SetTranslation(language, key, text);
    }
}
