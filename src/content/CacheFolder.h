#pragma once

#include <filesystem>

// Where the game keeps what it can download again.
struct CacheFolder {
    std::filesystem::path path;
};
