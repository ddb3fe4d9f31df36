#pragma once

#include <gtest/gtest.h>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "ui/UIViewManager.h"

// For tests of views as they are authored, without a window. Nothing is stored yet, and no service is there but those
// that the test registers.
struct ViewsFixture : testing::Test {
    Scene scene;
    UIViewManager& views = UIViewManager::CreateInstance();

    ViewsFixture() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
    }

    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame(1.0f / 32);
    }
};
