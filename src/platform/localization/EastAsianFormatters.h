#pragma once

#include "platform/LocalizationRuntime.h"

// Chinese and Japanese have no blanks between words. These mark with a carriage return where a line may end.
class ChineseWordWrappingFormatter final : public ILanguageFormatter {
public:
    bool DoesApplyToLanguage(LanguageCode language) const override;
    std::string ApplyFormatting(std::string_view text) const override;
};

class JapaneseWordWrappingFormatter final : public ILanguageFormatter {
public:
    bool DoesApplyToLanguage(LanguageCode language) const override;
    std::string ApplyFormatting(std::string_view text) const override;
};
