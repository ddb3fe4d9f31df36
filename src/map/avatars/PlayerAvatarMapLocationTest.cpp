#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "map/MapContentController.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

struct AtTheFirstDot final : SagaAvatarController::IAvatarInfoProvider {
    std::optional<SagaAvatarInfo> CreateMeAvatarInfo() override { return SagaAvatarInfo(); }
    std::vector<std::pair<CloudUser, SagaAvatarInfo>> CreateFriendsAvatarInfos() override { return {}; }
    int GetProgressMarkerDotIndex() const override { return 0; }
};

}  // namespace

// On the main map, as it is authored.
TEST(PlayerAvatarMapLocation, LeadsBackFromFarAway) {
    Scene scene;
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    UIViewManager::CreateInstance();
    const auto play = [&scene](float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 32); ++i) scene.Frame(1.0f / 32);
    };
    AtTheFirstDot player;
    MapContentController map("Main", std::make_shared<MapStreamerCollection>());
    map.CreateViews(player, {});
    play(0.5f);
    const SceneObject* locator = map.MapView()->Owner().Find("Locator");
    ASSERT_TRUE(locator);
    const float start = map.MapView()->Streamer().ScrollPanel().ActualScrollOffset().y;
    EXPECT_TRUE(locator->GetAllInTree<UIButton>().empty()) << "the face itself is seen";

    UICamera::DisableInput();
    map.JumpToDot(20);
    play(1);
    EXPECT_TRUE(locator->GetAllInTree<UIButton>().empty()) << "the map still moves by itself";
    UICamera::EnableInput();
    play(1);
    const auto buttons = locator->GetAllInTree<UIButton>();
    ASSERT_EQ(buttons.size(), 1u);
    buttons[0]->FireEvent();
    play(1.5f);
    EXPECT_NEAR(map.MapView()->Streamer().ScrollPanel().ActualScrollOffset().y, start, 1);
    EXPECT_TRUE(locator->GetAllInTree<UIButton>().empty());
    map.DestroyViews();
}
