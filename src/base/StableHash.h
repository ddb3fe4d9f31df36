#pragma once

#include <cstdint>
#include <string_view>

// The same number for the same text on every device and in every version: it picks names and faces that stay. (FNV-1a)
constexpr std::int32_t StableHash(std::string_view text) {
    std::uint32_t hash = 0x811C9DC5;
    for (const char letter : text) hash = (hash ^ static_cast<unsigned char>(letter)) * 0x01000193;
    return static_cast<std::int32_t>(hash);
}
static_assert(StableHash("") == -2128831035 && StableHash("device-1") == -914210031);
