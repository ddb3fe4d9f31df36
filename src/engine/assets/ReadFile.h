#pragma once

#include <filesystem>
#include <fstream>
#include <optional>
#include <string>
#include <utility>

// The whole file, or nothing when it can't be read. Any thread may call this.
inline std::optional<std::string> ReadFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary | std::ios::ate);
    if (!stream) return std::nullopt;
    std::string content(static_cast<std::size_t>(stream.tellg()), '\0');
    stream.seekg(0).read(content.data(), static_cast<std::streamsize>(content.size()));
    return stream ? std::optional(std::move(content)) : std::nullopt;
}
