#include "platform/DeviceFacts.h"

#include <SDL_locale.h>
#include <SDL_stdinc.h>
#include <sys/utsname.h>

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
    if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
        if (locales->language) facts.locale = locales->language;
        if (locales->country) facts.countryCode = locales->country, facts.locale += "_" + facts.countryCode;
        SDL_free(locales);
    }
    return facts;
}
