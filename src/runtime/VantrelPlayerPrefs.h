#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "runtime/Routine.h"

// What the game keeps on this device alone: flags, counters, times, whole states. Names are stored hashed. A signed
// text that was changed by somebody else is deleted when it is read.
//
// Changes reach the disk by themselves within a second, and when the game is paused or ends. The file holds the old
// state or the new one, whenever the program is killed; the one before stays beside it, for entries that are damaged.
// Check sums tell which are. Who changes entries by hand deletes the first line, which is empty: then no sum counts.
namespace VantrelPlayerPrefs {

bool HasKey(std::string_view name);
void DeleteKey(std::string_view name);
void DeleteAll();

void SetInt(std::string_view name, int value);
int GetInt(std::string_view name, int defaultValue = 0);
void SetBool(std::string_view name, bool value);
bool GetBool(std::string_view name, bool defaultValue = false);
void SetFloat(std::string_view name, float value);
float GetFloat(std::string_view name, float defaultValue = 0);
void SetString(std::string_view name, std::string value);
std::string GetString(std::string_view name, std::string defaultValue = {});

// Stores a text that players can read in the file, but can't change, because it is signed.
void SetSignedString(std::string_view name, std::string value);
std::string GetSignedString(std::string_view name, std::string defaultValue = {});
inline void SetSecuredString(std::string_view name, std::string value) { SetSignedString(name, std::move(value)); }
inline std::string GetSecuredString(std::string_view name, std::string defaultValue = {}) {
    return GetSignedString(name, std::move(defaultValue));
}

// Writes changes at once, and waits until they are safe.
void Save();
// Ends when all changes up to now are safe, which takes about a second; the game goes on meanwhile. Without success
// when they can't be saved: ask CanSave.
Routine WaitUntilSaved();
// False while nothing reaches the disk: it is full, or the file can't be read, which then stays as it is.
bool CanSave();

// Both are called when the program starts. Open reads the file now, and writes changes to it as long as there is a
// scene. Without a file, as in tests, everything stays in memory. SetGameSecret sets the key for the signatures. Before
// that, an opened file refuses signed texts, because they would seem to have been changed.
void Open(const std::filesystem::path& file);
void SetGameSecret(std::string secret);

}  // namespace VantrelPlayerPrefs
