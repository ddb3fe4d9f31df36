// The player signs in and out in many ways while windows are open. Each of them then shows what it would show if it
// were opened anew, and the map what it would show if it were built anew.
#include <algorithm>

#include "base/Log.h"
#include "game/OnlineTest.h"
#include "game/samples/ViewSamples.h"
#include "levels/IMainProgression.h"
#include "lobby/level/QXDLevelStartView.h"
#include "map/hud/SettingsView.h"
#include "map/hud/inbox/InboxView.h"
#include "peer/services/People.h"
#include "ui/Dialogs.h"
#include "ui/UIQuads.h"
#include "ui/UISprite.h"
#include "ui/UIViewManager.h"

namespace {

// All texts and pictures, a line for each.
std::string SeenIn(const SceneObject& object) {
    std::set<std::string> seen;
    const auto add = [&](const Component& part, const std::string& what) {
        seen.insert(part.Owner().Path().substr(object.Path().size()) + ": " + what);
    };
    for (const auto* label : object.GetAllInTree<UILabel>()) add(*label, label->Text());
    for (const auto* sprite : object.GetAllInTree<UISprite>()) add(*sprite, sprite->SpriteName());
    for (const auto* picture : object.GetAllInTree<UITextureQuad>()) {
        const auto texture = picture->MainTexture();
        const auto pixels = texture ? texture->Pixels() : std::vector<std::uint8_t>();
        add(*picture, std::to_string(std::hash<std::string>()({pixels.begin(), pixels.end()})));
    }
    return fmt::format("{}", fmt::join(seen, "\n"));
}

UIView& ShowLevelStart() {
    auto& view = Resources::Clone("LevelPlaying/LevelStartView").Need<QXDLevelStartView>();
    UIViewManager::Instance().ShowViewInstance(view);
    FillLevelStart(view, 3);
    return view;
}

struct AccountChanges : OnlineTest {
    // The player presses the first button of all messages.
    void Settle() {
        for (int i = 0; i < 150; ++i) {
            auto* message = UIViewManager::Instance().FindView<MessageBoxView>();
            if (message && !message->IsClosing()) message->Close(0);
            game.Frames(1);
        }
    }
    std::vector<UIView*> ShowWindows() {
        auto& views = UIViewManager::Instance();
        std::vector<UIView*> windows{views.ShowView<SettingsView>().View(), views.ShowView<InboxView>().View(),
                                     &ShowLevelStart()};
        Settle();
        return windows;
    }
    std::vector<std::string> SeenIn(const std::vector<UIView*>& windows) {
        std::vector<std::string> seen;
        for (const UIView* window : windows) seen.push_back(::SeenIn(window->Owner()));
        for (UIView* window : windows) window->Close(0);
        Settle();
        return seen;
    }

    void EndSession() {
        Files::Write(folder / "peer/social.json", R"({"ended": ["Mia Berg"]})");
        ActivityManager::Resume();
    }
    // The backend doesn't believe the session any more. It is asked when a friend begins to play. The player is told,
    // and may sign in again.
    void Expire(const char* newFriend, bool signsInAgain) {
        const std::string asked = "/users/v4/create-or-update";
        peer->Edit([=](Json& kept) {
            const Person& person = *FindPerson(newFriend);
            const std::string id = UserIdOf(kept, person);
            TableIn(kept, "users")
                .Set(id, JsonTable{{"_id", id}, {"accountType", "facebook"}, {"externalId", person.id}});
        });
        peer->ForgetRequests();
        peer->Provoke(Trouble::Refusal(asked, -13));
        NativeAlert::SetPresenter([=](const NativeAlert& alert) {
            alert.answered(signsInAgain ? std::optional<std::size_t>(0) : std::nullopt);
        });
        for (int i = 0; i < 5 && std::ranges::count(peer->Paths(), asked) == 0; ++i) {
            ActivityManager::Resume();
            Settle();
        }
        EXPECT_EQ(std::ranges::count(peer->Paths(), asked), signsInAgain ? 2 : 1);
        NativeAlert::SetPresenter([](const NativeAlert& alert) { alert.answered(0); });
    }

    // Mia has come farther on another device.
    MapGame StartPhone() {
        {
            QuietGame tablet = Start("tablet", "Mia Berg");
            tablet.Get<IMainProgression>()->Developer_CompleteLevels(20, 3, false);
            tablet.SignIn();
            tablet.Synchronize();
        }
        return Start<MapGame>("phone", "Mia Berg");
    }

    MapGame game = StartPhone();
};

}  // namespace

TEST_F(AccountChanges, ShowInOpenWindowsAndOnTheMap) {
    const Log::Capture log;
    ASSERT_TRUE(game.Play("await MainMapButtonsView"));
    const struct {
        const char* what;
        std::function<void()> happens;
        bool isSignedIn = false;
    } changes[] = {{"signed in", [&] { game.SignIn(); }, true},
                   {"the network has ended the session", [&] { EndSession(); }},
                   {"signed in again", [&] { game.SignIn(); }, true},
                   {"signed in again when the login had expired", [&] { Expire("Ben Carter", true); }, true},
                   {"the login has expired", [&] { Expire("Sam Osei", false); }},
                   {"signed in after that", [&] { game.SignIn(); }, true},
                   {"signed out", [&] { game.SignOut(); }},
                   {"signed in for the last time", [&] { game.SignIn(); }, true},
                   {"deleted", [&] { game.Run(game.Get<IAccount>()->DeleteUser({})); }}};
    for (const auto& [what, happens, isSignedIn] : changes) {
        SCOPED_TRACE(what);
        const auto windows = ShowWindows();
        happens();
        Settle();
        EXPECT_EQ(game.Get<IAccount>()->IsUserLoggedIn(), isSignedIn);
        EXPECT_EQ(game.Get<IAccount>()->HasValidCloudUser(), isSignedIn);
        const auto seen = SeenIn(windows);
        EXPECT_EQ(seen, SeenIn(ShowWindows()));

        auto& map = game.Get<IFlowStack>()->Find<MainMapFlow>()->MapContent();
        const std::string faces = ::SeenIn(*map.Avatars().AvatarRoot());
        map.Refresh();
        Settle();
        EXPECT_EQ(faces, ::SeenIn(*map.Avatars().AvatarRoot()));
    }
}
