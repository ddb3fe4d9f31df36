// The games that the peer advertises, beside the map.
#include "ads/CrossPromotion.h"
#include "game/OnlineTest.h"
#include "runtime/UrlHelper.h"

using OtherGames = OnlineTest;

TEST_F(OtherGames, WaitBesideTheMapOnceTheirIconsAreHere) {
    std::string opened;
    const auto opener = URLHelper::SetOpener([&](const std::string& url) { opened += url + " "; });
    const auto constants = peer->Constants();
    {
        QuietGame game(folder / "phone", constants);
        EXPECT_TRUE(game.Await([&] { return game.Get<IHubGames>()->GetAllCachedHubGames().size() == 3; }));
    }
    peer->ForgetRequests();
    {
        MapGame game(folder / "phone", constants, {270, 480});
        EXPECT_TRUE(game.Play("await Hub\nframes 250\ntap Hub\nframes 40\ntap VantrelHubGameButton\n"));
        EXPECT_TRUE(game.Await([&] { return !opened.empty(); }));
        EXPECT_EQ(opened, peer->Url("/store/com.vantrelgames.crumbleduff") + " ");
        game.Frames(40);
        EXPECT_TRUE(game.Play("missing VantrelHubView\nmissing ProgressView"));
        EXPECT_TRUE(std::ranges::count(peer->Paths(), "/click/Crumbleduff/hub")) << "the partners hear of it before";
    }
    {
        MapGame game(folder / "phone", {}, {270, 480});
        game.Frames(60);
        EXPECT_TRUE(game.Play("missing Hub")) << "nobody is there to advertise";
    }
    URLHelper::SetOpener(opener);
}
