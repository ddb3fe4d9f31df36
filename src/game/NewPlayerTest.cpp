// The way of a new player: the story with its lesson, the map, a level, and the title at the next start.
#include "analytics/ProgressionEvents.h"
#include "boot/RequestSwitch.h"
#include "game/TestBoots.h"
#include "levelplay/screen/GameView.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseCollection.h"
#include "lobby/LevelResultView.h"
#include "lobby/level/QXDLevelStartView.h"
#include "map/MainMapFlow.h"
#include "map/SagaMapView.h"
#include "map/hud/MainMapButtonsView.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

struct NewPlayer : RestartedGame<Boot> {
    NewPlayer() {
        size = {270, 480};
        Start();
        const auto levels = std::make_shared<MainLevelDatabase>();
        levels->levelStubs.emplace_back(Resources::Load<LevelAsset>("Levels/FirstCatch"));
        for (int i = 0; i < 2; ++i) levels->levelStubs.emplace_back(MakeSmallLevel(2));
        levels->weekOneMaxAvailableHumanLevel = levels->maxSupportedHumanLevel = 3;
        levels->Loaded();
        LevelDatabaseCollection::Instance().Add(levels);
    }
    template <class T>
    T* Find() const {
        return UIViewManager::Instance().FindView<T>();
    }
    // Expects the map without anything of the story, and the second level open.
    void ExpectMap() {
        EXPECT_TRUE(Find<SagaMapView>());
        EXPECT_FALSE(Find<GameView>());
        EXPECT_EQ(Get<IMainProgression>()->GetFarthestUnlockedLevelIndex(), 1);
        EXPECT_EQ(Get<IFlowStack>()->TraverseStack().size(), 1u);
        EXPECT_FALSE(UICamera::InputDisabled());
        EXPECT_FALSE(RequestSwitch::AreRequestsBlocked());
    }
};

}  // namespace

TEST_F(NewPlayer, SeesTheStoryOnceAndGoesOnFromTheTitle) {
    Play("await Play/Button");
    std::vector<int> told;
    const auto completed =
        Get<IClientProgressionEvents>()->levelCompleted.Subscribe([&told](int level) { told.push_back(level); });
    Play(
        "shot build/test/pictures/Story.png\ntap Play/Button\nawait TutorialHintArrowView\n"
        "frames 30\nshot build/test/pictures/StoryLesson.png\npress 0 100\nframes 14\nrelease\n"
        "await StoryOutroView\nmissing GameView\nframes 200\nshot build/test/pictures/StoryMap.png\nframes 415");
    Get<IFlowStack>()->Find<MainMapFlow>()->MapContent().Refresh();  // news of friends, while the player's face appears
    Play("frames 205\nmissing StoryOutroView\nmissing StoryIntroView\nshot build/test/pictures/StoryEnd.png");
    ExpectMap();
    EXPECT_EQ(LevelDatabaseCollection::Instance().GetLevelDatabase("Main")->GetLevel(0).Stars(), 3);
    EXPECT_EQ(told, std::vector{1});

    Play("tap Deck/Play\nframes 60");
    ASSERT_TRUE(Find<QXDLevelStartView>());
    Play(
        "expect HelperCard_instance/Disabled/Tag\n"  // the boosters that he will get
        "tap LevelStartDialog_instance/Play\nframes 430\npress 0 100\nframes 14\nrelease\nawait "
        "LevelResultView\nframes 300\n"
        "tap 0 -477\nframes 240");
    EXPECT_TRUE(Find<SagaMapView>());
    End();

    Start();
    Play(
        "await IntroView\nmissing StoryIntroView\nframes 2\ntap 0 0\nawait Play/Button\nframes 12\ntap Play/Button\n"
        "key back\nawait MainMapButtonsView\nmissing IntroView");
    EXPECT_TRUE(application->Frame()) << "nobody has answered whether to quit";
    EXPECT_EQ(Get<IMainProgression>()->GetFarthestUnlockedLevelIndex(), 2);
    EXPECT_FALSE(RequestSwitch::AreRequestsBlocked());
    Play("frames 240\ntap Deck/Play\nframes 60\ntap LevelStartDialog_instance/Play\nawait GameView\nframes 60");
    EXPECT_TRUE(RequestSwitch::AreRequestsBlocked()) << "servers disturb the level";
}

TEST_F(NewPlayer, MaySkipTapAndLeaveAnywhereInTheStory) {
    std::string taps;
    for (int i = 0; i < 60; ++i)
        taps += fmt::format("press {} {}\nframes {}\nrelease\nframes 1\n", i * 73 % 600 - 300, i * 131 % 700 - 400,
                            1 + i % 3);
    Play(
        "await Play/Button\nframes 12\nkey back\nawait MessageBoxView\nframes 30\nkey back\nframes 60\nmissing "
        "MessageBoxView");
    Play("tap Play/Button\n" + taps + "expect StoryIntroView");
    End();
    Start();
    Play("await Play/Button\ntap Play/Button\nawait Skip\ntap Skip\nawait GameView\nframes 100");
    End();  // in the midst of the level
    Start();
    Play(
        "await Play/Button\ntap Play/Button\nawait Skip\ntap Skip\nawait LevelSkip\nframes 20\ntap LevelSkip\n"
        "await MainMapButtonsView\nframes 120\nmissing StoryOutroView");
    ExpectMap();
}
