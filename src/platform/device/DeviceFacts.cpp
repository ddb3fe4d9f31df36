#include "platform/DeviceFacts.h"

#include <SDL_locale.h>
#include <SDL_stdinc.h>
#include <sys/utsname.h>

#include <random>

#include "base/Text.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"

namespace {

std::string ReadFact(const char* name) {
    return std::string(Text::Trim(Files::Read(std::filesystem::path("/sys/class/dmi/id") / name).value_or("")));
}

std::string MakeId() {
    std::random_device random;
    std::string bytes;
    for (int i = 0; i < 16; ++i) bytes += static_cast<char>(random());
    std::string id = Codecs::ToHex(bytes);
    for (const int dash : {8, 13, 18, 23}) id.insert(static_cast<std::size_t>(dash), "-");
    return id;
}

std::string ReadOrMakeId(const std::filesystem::path& file) {
    if (const auto stored = Files::Read(file); stored && !Text::Trim(*stored).empty())
        return std::string(Text::Trim(*stored));
    const std::string id = MakeId();
    Files::Write(file, id);
    return id;
}

}  // namespace

DeviceFacts DeviceFacts::Read(const std::filesystem::path& dataFolder) {
    DeviceFacts facts;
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
