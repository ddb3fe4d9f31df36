/*
 * Runs the effects gallery without a player and checks that it gets through all effects without a
 * word in the log. The subscription notes each spawned name while the frames are stepped by hand,
 * and the results are compared once the scene is gone.
 */
#include <gtest/gtest.h>

#include <set>

#include "base/Log.h"
#include "engine/app/Screen.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "presentation/EffectPool.h"
#include "ui/ShowTemplate.h"

TEST(EffectsGallery, EachEffectComesToItsEnd) {
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    L::SetRuntime(std::make_shared<LocalizationRuntime>());
    std::set<std::string> names, played;
    for (const std::string& path : Resources::ListTemplates("Effects/")) names.insert(path.substr(path.find('/') + 1));
    ASSERT_FALSE(names.empty());
    int rounds = 0;
    // Captured outside the block, so messages from taking down the scene count too.
    Log::Capture log;
    {
        Screen::SetSize(360, 640);
        Scene scene;
        EffectPool& effects = EffectPool::Instance();
        effects.Preload();
        const auto spawned = effects.EffectSpawned.Subscribe([&](const std::string& name, SpawnedEffect&) {
            // Between two spawns of the same name the gallery has been through all the others, so
            // the second one marks a full round.
            rounds += name == *names.begin();
            played.insert(name);
        });
        ASSERT_TRUE(ShowTemplate("Gallery/Effects"));
        // The limit is 5000 frames of 1/30, about 167 seconds of game time. An effect that does
        // not end holds up the gallery, and rounds stays below 2.
        for (int i = 0; i < 5000 && rounds < 2; ++i) scene.Frame(1.0f / 30);
    }
    EXPECT_EQ(rounds, 2);
    EXPECT_EQ(played, names);
    EXPECT_EQ(log.Text(), "");
}
