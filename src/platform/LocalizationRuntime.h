#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/StringFormatter.h"
#include "platform/TranslationStore.h"

// Changes every text of some languages before it is shown.
class ILanguageFormatter {
public:
    virtual ~ILanguageFormatter() = default;
    virtual bool DoesApplyToLanguage(LanguageCode language) const = 0;
    virtual std::string ApplyFormatting(std::string_view text) const = 0;
};

// Finds a file of translations by its name, such as "DE.json"; the list of keys is "Keys.json".
using TranslationReader = std::function<std::optional<std::string>(const std::string& file)>;

// Which language the player speaks, and the texts in it.
class ILocalizationRuntime {
public:
    virtual ~ILocalizationRuntime() = default;
    virtual LanguageCode CurrentLanguageCode() const = 0;
    virtual class StringFormatter& StringFormatter() = 0;
    // Takes over newer translations. The player's language may then have a translation that it lacked before.
    virtual void UpdateTranslations(const TranslationReader& read) = 0;
    // The text to show for an English one, which is the same where no translation exists.
    virtual std::string Get(std::string_view sourceText, std::string_view context = {}) = 0;
    virtual void LoadBestFittingTranslations() = 0;
    virtual void AddFormatter(std::shared_ptr<ILanguageFormatter> formatter) = 0;
};

class LocalizationRuntime final : public ILocalizationRuntime {
public:
    // Without translations all texts stay English.
    explicit LocalizationRuntime(LanguageCode desired = LanguageCode::EN, TranslationReader builtIn = {});

    LanguageCode CurrentLanguageCode() const override { return current; }
    class StringFormatter& StringFormatter() override { return formatter; }
    void UpdateTranslations(const TranslationReader& read) override;
    std::string Get(std::string_view sourceText, std::string_view context = {}) override;
    void LoadBestFittingTranslations() override;
    void AddFormatter(std::shared_ptr<ILanguageFormatter> added) override { formatters.push_back(std::move(added)); }

private:
    std::optional<TranslationStore> LoadFirst(const TranslationReader& read);

    LanguageCode desired, current = LanguageCode::N;
    TranslationReader builtIn;
    std::optional<TranslationStore> translations;
    std::vector<std::shared_ptr<ILanguageFormatter>> formatters;
    class StringFormatter formatter;
};

// The language of a device: "pt" in the country "BR" is PT_BR, "de" in "AT" is DE.
LanguageCode DetectLanguage(std::string_view deviceLanguage, std::string_view countryCode);
// The desired language, the same without its country, English.
std::vector<LanguageCode> CreateLanguagePriorityList(LanguageCode desired);
