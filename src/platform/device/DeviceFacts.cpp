#include "platform/DeviceFacts.h"

#include <sys/utsname.h>

#include <cstdio>
#include <cstdlib>
#include <utility>

#include "base/Text.h"
#include "runtime/Files.h"
#include "runtime/Random.h"

namespace {

std::string ReadFact(const char* name) {
    return std::string(Text::Trim(Files::Read(std::filesystem::path("/sys/class/dmi/id") / name).value_or("")));
}

std::string ReadOrMakeId(const std::filesystem::path& file) {
    const std::optional<std::string> stored = Files::Read(file);
    if (stored && !Text::Trim(*stored).empty()) return std::string(Text::Trim(*stored));
    const std::string id = MakeGuid();
    // A file that exists but can't be read now isn't overwritten.
    if (stored || !Files::Exists(file)) Files::Write(file, id);
    return id;
}

// The first of these variables that says something.
std::string ReadVariable(std::initializer_list<const char*> names) {
    for (const char* name : names) {
        if (const char* value = std::getenv(name); value && *value) return value;
    }
    return {};
}

// "pt" and "BR" of "pt_BR.UTF-8" or "pt_BR:pt:en"; nothing of "C.UTF-8".
std::pair<std::string, std::string> LanguageAndCountry(const std::string& locale) {
    char language[4] = "", country[3] = "";
    std::sscanf(locale.c_str(), "%3[a-z]_%2[A-Z]", language, country);
    return {language, country};
}

}  // namespace

DeviceFacts DeviceFacts::Read(const std::filesystem::path& dataFolder) {
    DeviceFacts facts;
    facts.dataFolder = dataFolder;
    facts.manufacturer = ReadFact("sys_vendor");
    facts.model = ReadFact("product_name");
    facts.device = ReadFact("board_name");
    facts.deviceId = ReadOrMakeId(dataFolder / "device-id");
    if (utsname system{}; uname(&system) == 0)
        facts.operatingSystem = fmt::format("{} {}", system.sysname, system.release);
    // The language is the one that other programs speak here, and may be another country's. Whoever has chosen "C" gets
    // none, whatever LANGUAGE says.
    std::string spoken = ReadVariable({"LC_ALL", "LC_MESSAGES", "LANG"});
    if (spoken != "C" && spoken != "POSIX") spoken = ReadVariable({"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"});
    facts.locale = LanguageAndCountry(spoken).first;
    facts.countryCode = LanguageAndCountry(ReadVariable({"LC_ALL", "LANG"})).second;
    if (!facts.locale.empty() && !facts.countryCode.empty()) facts.locale += "_" + facts.countryCode;
    return facts;
}
