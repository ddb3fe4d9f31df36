// Clocks that are set, and games that stay open for days.
#include "base/Log.h"
#include "engine/input/Input.h"
#include "game/MonthTest.h"
#include "inventory/ILivesManager.h"
#include "liveops/seasonpass/SeasonPassProgression.h"

namespace {

using namespace std::chrono_literals;

struct OpenGame : BusyMonth {
    static void Begin(MapGame& game) {
        const auto progression = game.Get<IMainProgression>();
        progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(58), 3, false);
        HearOfEvents(game);
        ComeFromLevels(game);
    }
    static void ComeFromLevels(MapGame& game) {
        for (int visit = 0; visit < 6; ++visit) {
            UIViewManager::Instance().onFadedToBlack.Raise();
            Return(game);
            CloseAll(game);
        }
    }
};

}  // namespace

TEST_F(OpenGame, LosesNothingWhenTheClockIsSet) {
    const Log::Capture log;
    auto game = Start<MapGame>("phone", "Ida Holm");
    Begin(game);
    game.Buy("seasonpass");
    game.Get<IInventoryManager>()->Add(InventoryItem::UnlimitedLives, 7200, "test");
    peer.reset();  // from here on there is no connection
    for (const auto ahead : {24h * 60, 0h}) {
        SystemClock::Set(ahead);
        game.Frames(60);
        ComeFromLevels(game);
    }
    EXPECT_TRUE(game.Get<SeasonPassProgression>()->HasPurchasedSeasonPass());
    EXPECT_NEAR(game.Get<ILivesManager>()->GetTimeLeftForInfiniteLives(), 7200, 200);
}

// Only its clock says that the events of the month are over, for there is no connection.
TEST_F(OpenGame, HidesEventsThatSeemToBeOver) {
    const Log::Capture log;
    const auto eventsOn = [](MapGame& game) {
        std::string types;
        const auto features = game.Get<IFeatureManager>();
        for (const auto& handler : features->GetAllFeatureHandlers()) {
            if (features->HasActiveFeature(*handler)) types += std::string(handler->FeatureType()) + " ";
        }
        return types;
    };
    std::string before;
    {
        auto game = Start<MapGame>("phone", "Ida Holm");
        Begin(game);
        before = eventsOn(game);
    }
    EXPECT_GE(std::ranges::count(before, ' '), 8) << "the events didn't begin: " << before;
    peer.reset();
    SystemClock::Set(24h * 60);
    {
        auto game = Start<MapGame>("phone", "Ida Holm");
        EXPECT_EQ(eventsOn(game), "");
        for (int visit = 0; visit < 4; ++visit) {
            Return(game);
            for (const std::string& window : CloseAll(game))
                EXPECT_FALSE(window.contains("End") || window.contains("Offer") || window.contains("Tournament"))
                    << window;
        }
        for (const auto* label :
             UIViewManager::Instance().FindView<MainMapButtonsView>()->Owner().GetAllInTree<UILabel>())
            EXPECT_NE(label->Text(), "Ended") << label->Owner().Path();
    }
    SystemClock::Set(0h);
    auto game = Start<MapGame>("phone", "Ida Holm");
    EXPECT_EQ(eventsOn(game), before);
}

TEST_F(OpenGame, HearsOfNewEventsWhenThePlayerComesBackAfterDays) {
    const Log::Capture log;
    auto game = Start<MapGame>("phone", "Ida Holm");
    Begin(game);
    peer->ForgetRequests();
    SystemClock::LetPass(72h);
    game.Frames(60);
    Input::MovePointer(Input::PointerPosition() + vec2(1));
    EXPECT_TRUE(game.Await([&] {
        return std::ranges::any_of(peer->Paths(), [](const std::string& path) { return path.contains("feature"); });
    }));
}
