#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "content/AssetBundles.h"
#include "runtime/Routine.h"

// Bundles that have been downloaded, each unpacked in a folder of its own. The name of a file stands for its content:
// new content comes under a new name.
class BundleCache {
public:
    explicit BundleCache(std::filesystem::path folder);

    bool Contains(const std::string& url) const { return bundles.contains(FolderOf(url)); }  // asked all the time
    std::shared_ptr<AssetBundle> Load(const std::string& url);                               // null when it isn't there
    // Unpacks the bundle on another thread. Afterwards either the whole bundle is there, or the error says why not.
    Routine Store(std::string url, std::string packed, EnumeratorResult<std::string> error);

private:
    void DeleteUnused() const;
    std::filesystem::path FolderOf(const std::string& url) const;  // empty for an address without a name

    std::filesystem::path folder;
    std::set<std::filesystem::path> bundles;  // that lie in it
    // Whoever loads one that is in use shares it: it is mounted until the last of them lets go.
    std::map<std::filesystem::path, std::weak_ptr<AssetBundle>> inUse;
};
