// Packs a folder into one file, whose name changes with its content:
// `packer FOLDER NAME TO` writes TO/NAME-….assetbundle.
#include "base/Log.h"
#include "content/BundleFile.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"

int main(int argumentCount, char** arguments) {
    if (argumentCount != 4) {
        fmt::print(stderr, "packer FOLDER NAME TO\n");
        return 2;
    }
    const std::string packed = BundleFile::Pack(arguments[1]);
    const auto file = std::filesystem::path(arguments[3]) /
                      fmt::format("{}-{}.assetbundle", arguments[2], Codecs::ToHex(Codecs::Sha1(packed)).substr(0, 12));
    if (!Files::Write(file, packed)) {
        Log::Error("{} can't be written", file.string());
        return 1;
    }
    fmt::print("{}: {} KB\n", file.string(), (packed.size() + 1023) / 1024);
    return 0;
}
