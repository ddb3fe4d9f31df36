#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// A folder of assets that was downloaded. While it is mounted, its files are found in place of those with the same path
// that are built in.
class AssetBundle {
public:
    explicit AssetBundle(std::filesystem::path folder) : folder(std::move(folder)) {}
    ~AssetBundle() { Unmount(); }
    AssetBundle(const AssetBundle&) = delete;
    AssetBundle& operator=(const AssetBundle&) = delete;

    void Mount();
    void Unmount();
    // One of its own files, mounted or not. Nothing when it hasn't got it.
    std::optional<std::string> Read(std::string_view file) const;

private:
    std::filesystem::path folder;
    bool isMounted = false;
};
