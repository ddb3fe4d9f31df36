// How a folder of assets travels: one packed file, which `tools/bundle` writes.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace BundleFile {

constexpr std::size_t mostFiles = 20'000, mostBytes = 512u << 20;

std::string Pack(const std::filesystem::path& folder);
// Writes the files into a new folder. What comes from outside can be damaged or mean harm: the error says what is wrong
// with it, and is empty when all is there.
std::string Unpack(std::string_view packed, const std::filesystem::path& folder);

}  // namespace BundleFile
