/*
 * Collects the facts about the device for the "clientDevice" event and brings them into the fixed
 * words that the reports use. The constructor reads everything from ISystemInfo at once and passes
 * the operating system, language and time zone through ClientDeviceEventUtils. Describe then links
 * each field to its parameter name. Fields that the constructor doesn't set, such as the external
 * storage, go out with the defaults from the header.
 */
#include "analytics/events/ClientDeviceEvent.h"

#include <algorithm>
#include <cstdlib>

#include "base/DateTime.h"
#include "base/Text.h"
#include "platform/LocalizationRuntime.h"

// deviceName, deviceModel and operatingSystem are filled from the member model, which works
// because model is declared first and so is initialized first.
ClientDeviceEvent::ClientDeviceEvent(const ISystemInfo& systemInfo)
    : model(systemInfo.GetModel()),
      device(systemInfo.GetDevice()),
      deviceName(model),
      deviceType("PC"),
      deviceModel(model),
      operatingSystem(ClientDeviceEventUtils::GetOperatingSystem(systemInfo.Facts().operatingSystem, model)),
      operatingSystemVersion(systemInfo.GetOperatingSystemVersion().ToString()),
      operatingSystemEngine(systemInfo.Facts().operatingSystem),
      manufacturer(systemInfo.GetManufacturer()),
      adTrackingEnabled(systemInfo.GetAdTrackingEnabled()),
      store(systemInfo.GetStore()) {
    const DateTime now = DateTime::UtcNow();
    // Local time minus UTC is the offset with its sign, for example 7200 seconds for "+02".
    timezoneOffset = ClientDeviceEventUtils::GetTimezoneOffset(static_cast<int>((now.ToLocal() - now).TotalSeconds()));
    const std::string locale = systemInfo.GetCurrentLocale();
    // "de_DE" gives "de". Without an underscore find returns npos, and substr keeps the whole
    // text.
    deviceLanguageCode = ClientDeviceEventUtils::GetDeviceLanguageCode(locale.substr(0, locale.find('_')),
                                                                       systemInfo.GetLocaleCountryCode());
    const StorageSize storage = GetInternalStorageSize(systemInfo.Facts().dataFolder);
    // Event columns take int and double but no wider integer, so the sizes are stored as doubles.
    availableInternalStorage = static_cast<double>(storage.available),
    totalInternalStorage = static_cast<double>(storage.total);
}

// The order of these calls has no influence on the columns, because EventDefinition sorts the
// parameters by name before it numbers them.
void ClientDeviceEvent::Describe(Description<ClientDeviceEvent>& type) {
    type.With(AnalyticsEvent{"clientDevice"})
        .Parameter("Model", &ClientDeviceEvent::model)
        .Parameter("Device", &ClientDeviceEvent::device);
    type.Parameter("DeviceName", &ClientDeviceEvent::deviceName)
        .Parameter("DeviceType", &ClientDeviceEvent::deviceType);
    type.Parameter("DeviceModel", &ClientDeviceEvent::deviceModel)
        .Parameter("OperatingSystem", &ClientDeviceEvent::operatingSystem);
    type.Parameter("OperatingSystemVersion", &ClientDeviceEvent::operatingSystemVersion);
    type.Parameter("OperatingSystemEngine", &ClientDeviceEvent::operatingSystemEngine)
        .Parameter("Manufacturer", &ClientDeviceEvent::manufacturer);
    type.Parameter("TimezoneOffset", &ClientDeviceEvent::timezoneOffset)
        .Parameter("DeviceLanguageCode", &ClientDeviceEvent::deviceLanguageCode);
    type.Parameter("AdTrackingEnabled", &ClientDeviceEvent::adTrackingEnabled);
    type.Parameter("AvailableInternalStorage", &ClientDeviceEvent::availableInternalStorage);
    type.Parameter("TotalInternalStorage", &ClientDeviceEvent::totalInternalStorage);
    type.Parameter("AvailableExternalStorage", &ClientDeviceEvent::availableExternalStorage);
    type.Parameter("TotalExternalStorage", &ClientDeviceEvent::totalExternalStorage);
    type.Parameter("TrackingAuthorizationStatus", &ClientDeviceEvent::trackingAuthorizationStatus)
        .Parameter("Store", &ClientDeviceEvent::store);
}

// The first word of the table that occurs in the text wins, whatever its case: "iPhone OS 17"
// gives "IOS", and a text with none of the words gives "UNKNOWN".
std::string ClientDeviceEventUtils::GetOperatingSystem(std::string_view operatingSystem, std::string_view deviceModel) {
    const std::string text = Text::ToUpper(operatingSystem);
    constexpr std::pair<std::string_view, std::string_view> words[] = {
        {"WINDOWS", "WINDOWS"}, {"OSX", "OSX"},         {"MAC", "OSX"},
        {"IOS", "IOS"},         {"IPHONE", "IOS"},      {"IPAD", "IOS"},
        {"LINUX", "LINUX"},     {"ANDROID", "ANDROID"}, {"BLACKBERRY", "BLACKBERRY"}};
    for (const auto& [word, name] : words) {
        if (text.find(word) == std::string::npos) continue;
        // Only Android is split further by the model: a model with "Amazon" in its name turns it
        // into "FIREOS".
        const bool isFire = name == "ANDROID" && Text::ToUpper(deviceModel).find("AMAZON") != std::string::npos;
        return std::string(isFire ? "FIREOS" : name);
    }
    return "UNKNOWN";
}

// Languages outside the list are replaced by a related one or by English. The special cases must
// come before the search: "nb" isn't in the list and would end as "en", while "zh" is in it and
// would let Traditional Chinese through.
std::string ClientDeviceEventUtils::GetDeviceLanguageCode(std::string_view language, std::string_view country) {
    constexpr std::string_view known[] = {"af", "ar", "eu", "be", "bg", "ca", "zh", "cs", "da", "nl",
                                          "en", "et", "fo", "fi", "fr", "de", "el", "he", "hu", "is",
                                          "id", "it", "ja", "ko", "lv", "lt", "nn", "pl", "pt", "ro",
                                          "ru", "sr", "sk", "sl", "es", "sv", "th", "tr", "uk", "vi"};
    if (language == "no" || language == "nb") return "nn";
    if (language == "hr" || language == "bs") return "sr";
    if (DetectLanguage(language, country) == LanguageCode::ZH_HANT) return "en";
    // The comparison is exact, so "de" stays "de" but "DE" becomes "en".
    return std::string(std::ranges::find(known, language) == std::end(known) ? "en" : language);
}

std::string ClientDeviceEventUtils::GetTimezoneOffset(int seconds) {
    // The division cuts towards zero, so 19800 seconds give "+05" and -1800 give "+00". The sign
    // is written apart from the number because a width of 2 would count the minus: -2 would become
    // "-2", not "-02".
    return fmt::format("{}{:02}", seconds / 3600 < 0 ? '-' : '+', std::abs(seconds / 3600));
}
