#include "content/AssetBundle.h"

#include "engine/assets/Resources.h"
#include "runtime/Files.h"

void AssetBundle::Mount() {
    if (!std::exchange(isMounted, true)) Resources::Mount(folder);
}

void AssetBundle::Unmount() {
    if (std::exchange(isMounted, false)) Resources::Unmount(folder);
}

std::optional<std::string> AssetBundle::Read(std::string_view file) const {
    const auto path = folder / file;
    return Files::Exists(path) ? Files::Read(path) : std::nullopt;
}
