#pragma once

#include <compare>
#include <string>
#include <string_view>

// A version such as "1.10.2". Parts that are missing or no numbers count as 0.
struct VersionName {
    int majorVersion = 0, minorVersion = 0, patchVersion = 0;

    VersionName() = default;
    explicit VersionName(std::string_view text);

    std::string ToString() const;
    auto operator<=>(const VersionName&) const = default;
};
