// The game as tests start it.
#pragma once

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "boot/FlowStack.h"
#include "boot/ManagerRepository.h"
#include "engine/app/Application.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "game/LevelHand.h"
#include "game/boot/Boot.h"
#include "levels/IMainProgression.h"
#include "levels/LevelAsset.h"
#include "map/MainMapFlow.h"
#include "runtime/Files.h"

// The whole game, but without a first screen. No level is played, so requests are never held back.
struct QuietBoot final : Boot {
    using Boot::Boot;
    struct Nothing final : IFlow {
        Routine Run() override {
            for (;;) co_yield NextFrame{};
        }
    };
    std::shared_ptr<IFlow> CreateFirstFlow() const override { return std::make_shared<Nothing>(); }
};

// Without title and story.
struct MapBoot final : Boot {
    using Boot::Boot;
    std::shared_ptr<IFlow> CreateFirstFlow() const override {
        return std::make_shared<MainMapFlow>(GetMainMapServices());
    }
};

// Fails in each frame, as what is broken does.
struct Broken final : Component {
    static void Describe(auto& type) { type.template Extends<Component>(); }
    void Update() override { Fail("broken"); }
};

inline void CompleteLevelsBefore(int level) {
    const auto progression = ManagerRepository::Get<IMainProgression>();
    while (progression->GetFarthestUnlockedLevelHumanNumber() < level)
        progression->Developer_CompleteLevels(progression->GetFarthestCompletedLevelIndex() + 1, 2, false);
}

// A cat hangs on two red bubbles, in reach of a red ball that is shot straight up.
inline std::shared_ptr<LevelAsset> MakeSmallLevel(int moves) {
    auto level = std::make_shared<LevelAsset>();
    level->rows.text = ". . . . . R R . . . . .\n . . . . b . . . . . .\n";
    level->moves = moves;
    level->starThresholds = {100, 500, 1000};
    level->spawnInfos.push_back({PieceId::FromString("NormalPiece:Red")});
    level->Loaded();
    return level;
}

// Plays the lines as a player would; engine/app/Script.h has all commands. False when something isn't as they expect.
inline bool PlayScript(Application& application, const std::string& lines) {
    const auto file = application.DataFolder() / "script";
    Files::Write(file, lines);
    return Script(file, LevelCommands()).Run(application);
}

// The whole game, which tests may close and start again with the same data.
template <class TestBoot>
struct RestartedGame : testing::Test {
    RestartedGame() { Resources::SetFolders({"assets/Resources", "build/baked/Resources"}); }
    ~RestartedGame() override {
        if (boot) End();
    }

    void Start() {
        MakeBoot();
        boot->Start();
    }
    // For tests that prepare something before it starts.
    void MakeBoot() {
        boot.reset();  // it writes to the end
        application.emplace(ApplicationOptions{.title = "test",
                                               .width = size.x,
                                               .height = size.y,
                                               .isHeadless = true,
                                               .paintsEachFrame = paintsEachFrame,
                                               .dataFolder = folder});
        boot = std::make_shared<TestBoot>(*application);
    }
    void End() {
        EXPECT_FALSE(boot->HasFailed());
        boot.reset();
        application.reset();
        Time::SetScale(1);
    }

    // Plays the lines as a player would. After some that fail, others would only wait in vain.
    void Play(const std::string& script) {
        if (HasFatalFailure()) return;
        ASSERT_TRUE(PlayScript(*application, script)) << script;
    }
    template <class T>
    std::shared_ptr<T> Get() const {
        return boot->GetBuildResults().template Get<T>();
    }

    glm::ivec2 size{64, 96};
    bool paintsEachFrame = false;
    const std::filesystem::path folder = testing::TempDir() + "data";
    std::optional<Application> application;
    std::shared_ptr<TestBoot> boot;
};
