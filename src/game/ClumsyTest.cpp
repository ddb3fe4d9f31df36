// Somebody who taps everywhere plays with the servers and his friends.
#include "base/Log.h"
#include "game/ClumsyHand.h"
#include "game/OnlineTest.h"
#include "levels/IMainProgression.h"

TEST_F(OnlineTest, ClumsyHandsBreakNothing) {
    const Log::Capture log;
    MapGame game(folder / "data", ConstantsOf("Mia Berg"));
    game.Get<IMainProgression>()->Developer_CompleteLevels(22, 3, true);
    const Subscription errors = Application::Current().GetScene().unhandledError.Subscribe(
        [](const std::exception_ptr&, const std::string& where) { ADD_FAILURE() << where; });
    game.SignIn();
    EXPECT_TRUE(PlayClumsily(Application::Current(), 80, 3)) << log.Text();
}
