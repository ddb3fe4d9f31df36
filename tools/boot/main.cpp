// Writes the game's boot as plain code: boot-generator OUTPUT SOURCE... The sources are those whose headers it needs.
// Run it in the project's folder.
#include <fstream>

#include "boot/BootGenerator.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "game/boot/BootList.h"
#include "game/boot/InitializationObjects.h"
#include "runtime/Files.h"

namespace {

std::vector<std::string> CollectHeaders(std::span<char*> sources) {
    std::vector<std::string> headers{"boot/BootGenerator.h"};
    for (const char* source : sources) {
        std::ifstream stream(source);
        if (!stream) Fail("there is no file {}", source);
        constexpr std::string_view start = "#include \"";
        for (std::string line; std::getline(stream, line);) {
            if (line.starts_with(start)) headers.push_back(line.substr(start.size(), line.rfind('"') - start.size()));
        }
    }
    return headers;
}

}  // namespace

int main(int count, char** arguments) try {
    if (count < 3) Fail("boot-generator OUTPUT SOURCE...");
    const std::filesystem::path output = arguments[1], data = output.string() + ".data";
    std::string text;
    {
        Resources::SetFolders({"assets/Resources"});
        Application application({.width = 64, .height = 96, .isHeadless = true, .dataFolder = data});
        AutomaticBootstrapper bootstrapper;
        AddInitializationObjects(bootstrapper, application, {});
        const BuildResults& objects = bootstrapper.GetBuildResults();
        text = BootGenerator().Generate(BootOrderResolver(GetTypesToBoot()).GetBootOrder(objects), objects,
                                        CollectHeaders({arguments + 2, static_cast<std::size_t>(count) - 2}));
    }
    Files::Delete(data);
    if (Files::Read(output) != text) Files::Write(output, text);
    return 0;
} catch (const std::exception& error) {
    fmt::print(stderr, "boot-generator: {}\n", error.what());
    return 1;
}
