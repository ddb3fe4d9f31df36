#pragma once

#include "runtime/SingletonAsset.h"

// The automatic bundles of this version of the game, and their files.
class AssetBundleUrlDatabase final : public SingletonAsset<AssetBundleUrlDatabase> {
public:
    static constexpr std::string_view resourcePath = "AutomaticAssetBundleUrlDatabase";
    struct Entry {
        std::string id;
        std::vector<std::string> tags;
        std::string filename;
        bool isBuiltIn = false;  // it lies in Resources/Bundles, and needs no network
        static void Describe(auto& type) {
            type.Field("id", &Entry::id).Field("tags", &Entry::tags);
            type.Field("filename", &Entry::filename).Field("isBuiltIn", &Entry::isBuiltIn);
        }
    };
    std::vector<Entry> entries;
    static void Describe(auto& type) {
        type.template Extends<Asset>().Field("entry", &AssetBundleUrlDatabase::entries);
    }
};
