#include "boot/BuilderOf.h"
#include "engine/assets/Resources.h"
#include "platform/LocalizationRuntime.h"
#include "platform/PlatformSystemBuilders.h"

LocalizationSystem LocalizationSystemBuilder::Build() {
    const auto& [options] = needed;
    const std::string locale = SystemInfoHelper::GetCurrentLocale();
    const LanguageCode language =
        DetectLanguage(locale.substr(0, locale.find('_')), SystemInfoHelper::GetLocaleCountryCode());
    const auto runtime = std::make_shared<LocalizationRuntime>(
        language, [](const std::string& file) { return Resources::LoadBytes("Localization/" + file); });
    runtime->StringFormatter().ApplyFormatOptions(*options);
    runtime->LoadBestFittingTranslations();
    L::SetRuntime(runtime);
    return {runtime};
}
template BuilderInfo BuilderOf<LocalizationSystemBuilder>();
