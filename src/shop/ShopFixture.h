#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "platform/L.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/ShopManagerSystemBuilder.h"
#include "shop/ShopTypes.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

// For tests: a player who stands in front of the shop without a window, and may have a file of his own.
struct ShopFixture : testing::Test {
    const Files::Path file =
        std::filesystem::temp_directory_path() / ("dabbleroo-shop-" + std::to_string(getpid())) / "preferences";
    Scene scene;
    std::shared_ptr<InventoryManager> inventory;
    std::shared_ptr<IShopManager> shop;

    ShopFixture() {
        RegisterShopTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
        UIViewManager::CreateInstance();
    }
    ~ShopFixture() override {
        UICamera::ResetState();
        VantrelPlayerPrefs::Open({});  // which ends writing
        Files::Delete(file.parent_path());
    }

    // The game starts with what was saved; without a file nothing was.
    void Start(const Files::Path& saved, std::shared_ptr<IConfigurationManager> configuration) {
        VantrelPlayerPrefs::Open(saved);
        VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
        const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        shop = ShopManagerSystemBuilder(std::make_shared<ShopManagerInterface>(), settings, inventory,
                                        std::move(configuration))
                   .Build()
                   .shopManager;
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame(1.0f / 32);
    }
};
