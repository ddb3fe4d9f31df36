#include "engine/assets/ProjectFolders.h"

#include "base/Errors.h"

std::vector<std::filesystem::path> FindAssetFolders() {
    for (auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path(); folder != folder.root_path();
         folder = folder.parent_path()) {
        if (std::filesystem::exists(folder / "assets/Resources"))
            return {folder / "assets/Resources", folder / "build/baked/Resources"};
    }
    Fail("the game's assets are not where they should be, above the program");
}
