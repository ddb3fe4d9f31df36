// Files of the player's data. A file that isn't there, or can't be touched, is an answer and no error.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/DateTime.h"

namespace Files {

using Path = std::filesystem::path;

// Whether there is a file or folder with this name, even if it can't be read. A file that can't be read at the moment
// must not be taken for a missing one and overwritten.
bool Exists(const Path& path);
// The whole file. The log says why one that exists can't be read.
std::optional<std::string> Read(const Path& file);
// Replaces the whole file and makes its folder. It holds the old content or the new one, whenever the program is
// killed. False when that failed, which is logged. `isFlushed` waits for the disk, so that a power cut can't take it
// back.
bool Write(const Path& file, std::string_view content, bool isFlushed = false);
// Gives the file's present content a second name, which it keeps when the first one is written anew.
bool Keep(const Path& file, const Path& copy);
// A file, or a folder with everything in it. False when it is still there.
bool Delete(const Path& path);

// The files whose names match a pattern such as "*.json", sorted by name. Hidden files are only listed when the pattern
// begins with a dot.
std::vector<Path> List(const Path& folder, const std::string& pattern = "*", bool withSubfolders = false);
std::vector<Path> ListFolders(const Path& folder, const std::string& pattern = "*");

// Both dates are in UTC, and have no value when the file doesn't exist. If the file system doesn't keep the date of
// creation, that of the last change is given.
DateTime CreationTime(const Path& file);
DateTime LastWriteTime(const Path& file);

}  // namespace Files
