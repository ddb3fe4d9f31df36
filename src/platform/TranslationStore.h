#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "platform/LanguageCode.h"

// Where the translation of a source text is found: the upper-case MD5 of the context and the text.
std::string GenerateTranslationKey(std::string_view sourceText, std::string_view context = {});

// Translated texts, by language and key.
class TranslationStore {
public:
    // From two lists of the same order, as texts in JSON: the keys, and one language's translations of them. Nothing
    // when they don't belong together.
    static std::optional<TranslationStore> Read(LanguageCode language, std::string_view keys,
                                                std::string_view translations);

    void SetTranslation(LanguageCode language, const std::string& key, std::string translation);
    std::string GetTranslation(LanguageCode language, const std::string& key) const;  // empty when there is none
    // A translation of blanks is none.
    bool IsTranslated(LanguageCode language, const std::string& key) const;
    // Takes over everything from another store; what is only here stays.
    void Merge(const TranslationStore& other);

private:
    std::map<LanguageCode, std::map<std::string, std::string>> translations;
};
