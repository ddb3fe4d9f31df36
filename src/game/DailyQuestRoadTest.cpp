// The daily quest in the whole game: how players come to it, and what becomes of it on two devices.
#include "base/Log.h"
#include "base/SystemClock.h"
#include "game/OnlineTest.h"
#include "levels/IMainProgression.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/eventmaps/quest/DailyQuestNode.h"
#include "liveops/eventmaps/quest/DailyQuestSagaView.h"
#include "map/EventEntrance.h"
#include "map/MainMapFlow.h"
#include "map/MapAvatar.h"

namespace {

struct DailyQuestRoad : OnlineTest {
    // Ida plays the quest of the day, if there is one. `fetches` tells whether she takes its present. Returns how many
    // coins she has afterwards.
    int Play(const std::string& device, bool wins, bool fetches) {
        QuietGame game = Start(device, "Ida Holm");
        game.SignIn();
        game.Synchronize();
        CompleteLevelsBefore(20);
        const auto quest = game.Get<DailyQuest>();
        quest->StartChallenge();
        if (wins) quest->SubmitCurrentDailyQuestCompletion(quest->CurrentQuestIndex());
        if (fetches) quest->ConsumePendingReward();
        game.Synchronize();
        questIndex = quest->CurrentQuestIndex();
        isPending = quest->HasPendingReward();
        const int coins = game.Coins();
        if (wins && !fetches) game.Kill();
        return coins;
    }
    int questIndex = 0;
    bool isPending = false;
};

}  // namespace

TEST_F(DailyQuestRoad, BringsItsPresentOnceToAPlayerWithTwoDevices) {
    const Log::Capture log;
    const int before = Play("phone", true, false);
    EXPECT_TRUE(isPending);
    const int after = Play("tablet", false, true);
    EXPECT_GT(after, before);
    EXPECT_EQ(questIndex, 1);
    EXPECT_EQ(Play("phone", false, true), after);
    EXPECT_EQ(questIndex, 1);
    EXPECT_FALSE(isPending);
}

TEST_F(DailyQuestRoad, LeadsFromTheMapToTheFirstDaysAndBack) {
    const Log::Capture log;
    MapGame game(folder / "phone", "", {96, 144});
    CompleteLevelsBefore(16);
    EXPECT_TRUE(game.Play(R"(await HotStreakProgressView
seconds 1
key back
seconds 2
tap Deck/Events
await EventsView
seconds 1
tap List/DailyQuest/Locked
await DailyQuestLockedView
seconds 1
tap EventDialog_instance/Button
seconds 1
key back
seconds 1
missing EventsView)"));
    const auto progression = game.Get<IMainProgression>();
    progression->SaveLevelAccomplishments(progression->GetFarthestUnlockedLevelProxy(), 9000);
    game.Get<IFlowStack>()->Find<MainMapFlow>()->RunPostPlayFlowSequence();
    EXPECT_TRUE(game.Play(R"(await DailyQuestUnlockedView
seconds 1
tap EventDialog_instance/Button
await DailyQuestWelcomeView
seconds 1
tap EventDialog_instance/Button
seconds 20
expect DailyQuestSagaView)"));
    SceneObject& path = *UIViewManager::Instance().FindView<DailyQuestSagaView>()->Owner().Find("Path");
    const Rect face = Rect::FromCenter(vec2(path.GetInTree<MapAvatar>()->FramePivot()->Position()), vec2(64));
    for (const DailyQuestNode* day : path.GetAllInTree<DailyQuestNode>())
        EXPECT_FALSE(face.Overlaps(day->Owner().Find("Label")->Need<UIElement>().GetRectInWorldPos()))
            << "the player's face hides the name of another day";
    const auto quest = game.Get<DailyQuest>();
    EXPECT_EQ(quest->CurrentQuestIndex(), 3);
    EXPECT_FALSE(quest->HasQuestCooldown());
    quest->SubmitCurrentDailyQuestCompletion(3);
    UIViewManager::Instance().FindView<DailyQuestSagaView>()->Refresh();
    EXPECT_TRUE(game.Play(R"(tap Deck/Claim/Go
await Deck/Wait/Skip
seconds 6
tap Deck/Wait/Skip
await MessageBoxView
seconds 1
tap MessageBoxView/Button1
seconds 1)"))
        << "who still taps where he has claimed is asked before he pays";
    SystemClock::LetPass(std::chrono::hours(72));  // away for two days
    EXPECT_TRUE(game.Play("tap Top/Close\nawait MainMapButtonsView\nseconds 2"));
    const auto open = [&] {
        for (const auto& entrance : game.Get<EventEntrances>()->all) {
            if (entrance->Row() == "DailyQuest") entrance->Open();  // whatever else has come up on the map
        }
    };
    open();
    EXPECT_TRUE(game.Play(R"(await DailyQuestBackView
seconds 1
tap EventDialog_instance/Button
seconds 3
tap Top/Close
await MainMapButtonsView)"));
    SystemClock::LetPass(-std::chrono::hours(72));
    EXPECT_EQ(quest->CurrentQuestIndex(), 4);
    EXPECT_EQ(quest->GetQuestState(13), DailyQuest::QuestState::Missed);
    EXPECT_EQ(quest->GetQuestState(11), DailyQuest::QuestState::Incomplete);

    quest->SubmitCurrentDailyQuestCompletion(4);
    game.Get<IUserSettings>()->GetSettings<DailyQuest::PersistableState>().MaxDailyQuests = 4;  // days were taken out
    EXPECT_TRUE(game.Play("seconds 2"));
    open();
    EXPECT_TRUE(game.Play("await DailyQuestSagaView\nseconds 5"));
    EXPECT_EQ(quest->CurrentQuestIndex(), 0) << "the next challenge has begun";
}

// The quest's map is open here while she wins on the tablet.
TEST_F(DailyQuestRoad, SellsNoSkipOfAQuestThatIsWonElsewhere) {
    const Log::Capture log;
    MapGame game(folder / "phone", "", {96, 144});
    CompleteLevelsBefore(20);
    const auto quest = game.Get<DailyQuest>();
    for (const auto& entrance : game.Get<EventEntrances>()->all) {
        if (entrance->Row() == "DailyQuest") entrance->Open();
    }
    EXPECT_TRUE(game.Play("await DailyQuestSagaView\nseconds 2\nexpect Deck/Play/Skip"));
    quest->SubmitCurrentDailyQuestCompletion(0);
    quest->ConsumePendingReward();
    const int coins = game.Coins();
    EXPECT_TRUE(game.Play(R"(tap Deck/Play/Skip
await MessageBoxView
seconds 1
tap MessageBoxView/Button0
seconds 2
expect Deck/Wait/Skip)"));
    EXPECT_EQ(game.Coins(), coins);
    EXPECT_FALSE(quest->HasPendingReward());
}
