// The terms, from the moment in which the backend wants them accepted.
#include <cstdlib>

#include "boot/FlowStack.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "game/OnlineTest.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"
#include "privacy/age/ConsentViews.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

namespace {

struct ConsentTest : OnlineTest {
    ConsentTest() {
        setenv("LANG", "de_DE.UTF-8", 1);
        Json document = Json::Parse(Files::Read("assets/Resources/Configuration/configuration.json").value());
        JsonTable& table = *document.AsTable();
        table["Version"] = 1000;
        table["AgeInfoConfig"] = Json::Parse(
            R"({"isActive": true, "countryFilter": {"CountryConsentRequirements": [{"CountryCode": "DE"}]}})");
        Files::Write(folder / "peer/configuration.json", document.Write());
    }
    ~ConsentTest() override {
        if (language.empty())
            unsetenv("LANG");
        else
            setenv("LANG", language.c_str(), 1);
    }

    const std::string language = std::getenv("LANG") ? std::getenv("LANG") : "";
    static UIView* Question() { return UIViewManager::Instance().FindView<UserConsentView>(); }
};

}  // namespace

TEST_F(ConsentTest, ComesBeforeEverythingElse) {
    {
        QuietGame game(folder / "data", peer->Constants());
        EXPECT_FALSE(Question());
        ASSERT_TRUE(game.Await([&] {
            game.Get<ICloudSynchronizableDataDistributor>()->Deliver();  // as the map does
            return game.Get<IConfigurationManager>()->GetVersion() == 1000;
        }));
        const EnumeratorResult<PopupResult> shown;
        const auto popups = Fiber::Run(game.Get<IMapPopupManager>()->Run({}, true, -1, shown));
        game.Frames(60);
        EXPECT_TRUE(Question()) << "not asked on the map";
    }
    for (const bool accepts : {false, true}) {
        QuietGame game(folder / "data", peer->Constants());
        game.Frames(60);
        ASSERT_TRUE(Question()) << "not asked again";
        EXPECT_FALSE(game.Get<IFlowStack>()->Top()) << "the game has begun behind the question";
        if (!accepts) continue;  // the game is closed instead
        Question()->Owner().Find("Accept")->GetInTree<UIButton>()->FireEvent();
        game.Frames(60);
        EXPECT_FALSE(Question());
        EXPECT_TRUE(game.Get<IFlowStack>()->Top());
    }
    QuietGame game(folder / "data", peer->Constants());
    game.Frames(10);
    EXPECT_FALSE(Question());
}
