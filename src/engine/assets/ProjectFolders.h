#pragma once

#include <filesystem>
#include <vector>

// Where the assets lie, first those that were written, then those that were baked: the project's folders are above the
// program, wherever it was built. An error when they aren't.
std::vector<std::filesystem::path> FindAssetFolders();
