#include "accounts/UserSettingsProviderSystemBuilder.h"
#include "accounts/settings/SettingsDiffView.h"
#include "cloud/sync/PretendAccount.h"
#include "platform/PretendDevice.h"
#include "presentation/ViewsFixture.h"
#include "ui/AnimatedButton.h"

namespace {

struct Account final : PretendAccount {
    bool IsLoggedInToPlatform(std::string_view platform) const override { return platform == "apple"; }
};
struct Registry final : IPlacementRunnableRegistry {
    Runnables runnables;
    void RegisterRunnable(std::shared_ptr<IPlacementRunnable> runnable, PlacementIdentifier,
                          PlacementBehavior) override {
        runnables.push_back(std::move(runnable));
    }
    Runnables GetRunnables(PlacementIdentifier, PlacementBehavior) override { return runnables; }
};

struct UserSettingsProviderTest : ViewsFixture {
    std::shared_ptr<Registry> registry = std::make_shared<Registry>();
    std::shared_ptr<Account> account = std::make_shared<Account>();
    std::shared_ptr<IUserSettingsProvider> provider = Make("");

    std::shared_ptr<IUserSettingsProvider> Make(const std::string& storePage) {
        return UserSettingsProviderSystemBuilder({registry, std::make_shared<StorePage>(storePage),
                                                  std::make_shared<PretendDevice>(DeviceFacts{.versionName = "1.1.9"}),
                                                  account})
            .Build()
            .userSettingsProvider;
    }

    UIView* Top() {
        for (int i = 0; i < 60; ++i) scene.Frame();
        return UIViewManager::Instance().GetTopLayerView();
    }
};

const char* const game = R"({"in":{"it":{"Coin":120,"Life":4}},
    "le":{"levels":{"0_0":{"stars":3},"0_11":{"stars":1},"0_12":{"stars":0},"G_1_30":{"stars":2}}}})";

}  // namespace

TEST_F(UserSettingsProviderTest, SumsUpAGame) {
    const SettingsState state = SettingsState::Of(Json::Parse(game));
    EXPECT_EQ(state.progress, 12);
    EXPECT_EQ(state.amounts, (std::array{4, 120, 0, 0, 0, 0, 0}));
    EXPECT_EQ(SettingsState::Of({}).progress, 0);
    EXPECT_EQ(SettingsState::Of(Json::Parse(R"({"le":{}})")).progress, 1);
}

TEST_F(UserSettingsProviderTest, AsksUntilThePlayerHasChosen) {
    EnumeratorResult<LoginPickResult> choice;
    Fiber::Run(provider->ChooseUserSettingsForUserSwitch(Json::Parse(game), {}, choice));
    EXPECT_EQ(Top()->Owner().Find("Message")->Need<UILabel>().Text(), "Your account (Apple) holds a different game.");
    Top()->Close(0);
    const auto* first = dynamic_cast<UserSettingsProviderSettingsDiffView*>(Top());
    ASSERT_TRUE(first);
    EXPECT_EQ(
        first->Owner().Find("Local")->Need<UIInstantiator>().GetInstance()->Find("Level/Title")->Need<UILabel>().Text(),
        "Level 12");
    UIViewManager::Instance().CloseAll();  // another screen comes
    ASSERT_TRUE(dynamic_cast<UserSettingsProviderSettingsDiffView*>(Top()));
    Top()->Close(UserSettingsProviderSettingsDiffView::takeAccount);
    EXPECT_FALSE(Top());
    EXPECT_EQ(choice.value, LoginPickResult::Continue);
}

TEST_F(UserSettingsProviderTest, TellsOnceThatTheGameIsTooOld) {
    const auto runnable = std::dynamic_pointer_cast<IPlacementRunnableCanBreak>(registry->runnables.at(0));
    const auto run = [&] { Fiber::Run(runnable->Run(nullptr, EnumeratorResult<bool>())); };
    run();
    EXPECT_FALSE(Top());
    provider->ShowIncompatibilityInfo("1.3.0");
    account->userChanged.Raise(std::nullopt);
    run();
    EXPECT_FALSE(Top()) << "it was about the game of a player who has left";
    provider->ShowIncompatibilityInfo("1.2.0");
    run();
    EXPECT_EQ(Top()->Owner().Find("Message")->Need<UILabel>().Text(),
              "Your game needs version 1.2.0. This is version 1.1.9.");
    EXPECT_FALSE(Top()->Owner().Find("Button1")->IsActive());  // there is no store to update it from
    Top()->Close(0);
    run();
    EXPECT_FALSE(Top());
}

TEST_F(UserSettingsProviderTest, TheBackKeyLeadsToNoStore) {
    Make("https://example.com/dabbleroo")->ShowIncompatibilityInfo("1.2.0");
    Fiber::Run(std::dynamic_pointer_cast<IPlacementRunnableCanBreak>(registry->runnables.at(1))
                   ->Run(nullptr, EnumeratorResult<bool>()));
    ASSERT_TRUE(Top());
    const auto& close = Top()->Owner().Find("Button1")->Need<UIInstantiator>();
    EXPECT_EQ(close.GetInstance<ButtonWithTitle>()->Title(), "Close");
    EXPECT_TRUE(close.GetInstance<UIButton>()->clickOnEscapeKey);
    close.GetInstance<UIButton>()->FireEvent();
    EXPECT_FALSE(Top()) << "it doesn't come back";
}
