// Who has lost a level twice may watch a film the third time, and goes on with what it gives.
#include "ads/IRewardedVideoPresenter.h"
#include "game/OnlineTest.h"
#include "game/flows/PlayLevelsFlow.h"
#include "levelplay/screen/GameView.h"
#include "levels/LevelIdentity.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

// While a level is played, no film comes: it is there before.
struct LevelWithVideoBoot final : Boot {
    using Boot::Boot;
    struct Begin final : IFlow {
        std::shared_ptr<IRewardedVideoPresenter> videos;
        std::shared_ptr<IFlow> levels;
        Begin(std::shared_ptr<IRewardedVideoPresenter> videos, std::shared_ptr<IFlow> levels)
            : videos(std::move(videos)), levels(std::move(levels)) {}
        Routine Run() override {
            while (!videos->CanShowRewardedVideo("OutOfMoves")) {
                videos->RequestVideo();
                co_yield NextFrame{};
            }
            co_yield levels->Run();
        }
    };
    std::shared_ptr<IFlow> CreateFirstFlow() const override {
        const auto services = GetMainLevelServices();
        services.progression->Developer_CompleteLevels(20, 2, true);
        return std::make_shared<Begin>(GetBuildResults().Get<IRewardedVideoPresenter>(),
                                       std::make_shared<PlayLevelsFlow>(services, 14));
    }
};

}  // namespace

using PromotedVideo = OnlineTest;

TEST_F(PromotedVideo, GivesBallsToWhoHasLostTwice) {
    OnlineGame<LevelWithVideoBoot> game(folder / "phone", ConstantsOf("Ida Holm"), {135, 240});
    const auto session = [] { return &UIViewManager::Instance().FindView<GameView>()->Session(); };
    ASSERT_TRUE(game.Play("await GameView\nseconds 7"));
    VantrelPlayerPrefs::SetInt("gameSessionLastFailedLevelId", IdentityOf(session()->Level()));
    VantrelPlayerPrefs::SetInt("gameSessionFailsForSameLevel", 2);
    session()->BallQueue().SetBallsLeft(1);
    ASSERT_TRUE(game.Play("play\nawait OutOfMovesView\nseconds 1"));
    EXPECT_TRUE(game.Play("tap OutOfMovesView/Video/Watch\nawait CountDown\nseconds 5"));
    EXPECT_TRUE(UICamera::InputDisabled());
    EXPECT_TRUE(game.Play("await End/Close\nseconds 1"));
    EXPECT_EQ(session()->BallQueue().BallsLeft(), 0);
    EXPECT_TRUE(game.Play("key escape\nseconds 4\nmissing CrossPromotionVideoView\nmissing OutOfMovesView"));
    EXPECT_EQ(session()->BallQueue().BallsLeft(), 5);
    EXPECT_FALSE(UICamera::InputDisabled());
}
