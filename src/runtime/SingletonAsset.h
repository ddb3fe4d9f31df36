#pragma once

#include <memory>

#include "base/Log.h"
#include "engine/assets/Resources.h"

// A data asset that exists once in the game: tuning, looks, catalogues. Its class tells where it lies:
//
//   class UISetup : public SingletonAsset<UISetup> {
//   public:
//       static constexpr std::string_view resourcePath = "UISetup";
template <class T>
class SingletonAsset : public Asset {
public:
    // The asset, which is read at the first call. If its file is missing, an asset with the default values of its class
    // is returned.
    static T& Instance() {
        static std::shared_ptr<T> loaded, standIn;
        static int folders = -1;
        if (folders != Resources::TimesFoldersWereSet()) {
            folders = Resources::TimesFoldersWereSet();
            loaded = standIn = nullptr;
        }
        if (!loaded) loaded = Resources::Load<T>(T::resourcePath);
        if (loaded) return *loaded;
        if (!standIn) {
            standIn = std::make_shared<T>();
            Log::Error("the asset '{}' is missing; the defaults of {} are used", T::resourcePath, TypeOf<T>().name);
        }
        return *standIn;
    }
};
