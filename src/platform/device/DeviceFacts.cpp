#include "platform/DeviceFacts.h"

#include <sys/utsname.h>

#include <algorithm>
#include <cstdlib>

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

// "pt_BR" of "pt_BR.UTF-8" or "pt_BR:pt:en", by the first of these variables that names a language; "C" is none.
std::string ReadLocale(std::initializer_list<const char*> variables) {
    for (const char* name : variables) {
        const char* value = std::getenv(name);
        std::string locale = value ? value : "";
        locale.resize(std::min(locale.find_first_of(":.@"), locale.size()));
        if (!locale.empty() && locale != "C") return locale;
    }
    return {};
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
    // The language is the one that other programs speak here, and may be another country's.
    facts.locale = Text::Split(ReadLocale({"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}), '_').front();
    const std::string region = ReadLocale({"LC_ALL", "LANG"});
    if (const std::size_t end = region.find('_'); end != std::string::npos)
        facts.countryCode = region.substr(end + 1), facts.locale += "_" + facts.countryCode;
    return facts;
}
