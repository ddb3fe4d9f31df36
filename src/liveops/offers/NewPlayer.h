// For tests of offers: a player who has just begun. It is a base of fixtures, as their members need the types.
#pragma once

#include <gtest/gtest.h>

#include "cloud/sync/CloudTypes.h"
#include "engine/assets/Resources.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"

struct NewPlayer : testing::Test {
    NewPlayer() {
        RegisterCloudTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
    }
};
