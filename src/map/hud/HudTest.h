#pragma once

#include <gtest/gtest.h>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "map/MapTypes.h"
#include "platform/L.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

// For tests of views over the map, as they are authored. Nothing is stored yet, and no service is there but those that
// the test registers.
class HudTest : public testing::Test {
protected:
    HudTest() {
        RegisterMapTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
        VantrelPlayerPrefs::DeleteAll();
    }
    ~HudTest() override { UICamera::ResetState(); }

    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame(1.0f / 32);
    }
    void Seconds(float seconds) { Frames(static_cast<int>(seconds * 32)); }

    Scene scene;
    UIViewManager& views = UIViewManager::CreateInstance();
    ManagerRepository repository;
};
