// Writes the game's boot as plain code: boot-generator OUTPUT. Run it in the project's folder.
#include <set>
#include <sstream>

#include "boot/BootGenerator.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "game/boot/BootList.h"
#include "game/boot/InitializationObjects.h"
#include "runtime/Files.h"

namespace {

// Returns the headers that the sources of all builders include, and the header of the objects that exist before them.
std::set<std::string> CollectHeaders() {
    std::set<std::string> headers{"boot/BootGenerator.h"};
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        if (entry.path().extension() != ".cpp") continue;
        const std::string source = Files::Read(entry.path()).value();
        if (!source.contains("\ntemplate BuilderInfo BuilderOf<") && entry.path().stem() != "InitializationObjects")
            continue;
        std::istringstream lines(source);
        constexpr std::string_view start = "#include \"";
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with(start)) headers.insert(line.substr(start.size(), line.rfind('"') - start.size()));
        }
    }
    return headers;
}

}  // namespace

int main(int count, char** arguments) try {
    if (count != 2 || *arguments[1] == '-') Fail("boot-generator OUTPUT");
    const std::filesystem::path output = arguments[1], data = output.string() + ".data";
    std::string text;
    {
        Resources::SetFolders({"assets/Resources"});
        Application application({.width = 64, .height = 96, .isHeadless = true, .dataFolder = data});
        AutomaticBootstrapper bootstrapper;
        AddInitializationObjects(bootstrapper, application, {});
        const BuildResults& objects = bootstrapper.GetBuildResults();
        text = BootGenerator().Generate(BootOrderResolver(GetTypesToBoot()).GetBootOrder(objects), objects,
                                        CollectHeaders());
    }
    Files::Delete(data);
    return Files::Read(output) == text || Files::Write(output, text) ? 0 : 1;
} catch (const std::exception& error) {
    fmt::print(stderr, "boot-generator: {}\n", error.what());
    return 1;
}
