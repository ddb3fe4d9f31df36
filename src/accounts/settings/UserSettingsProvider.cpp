#include "accounts/Authentication.h"
#include "accounts/UserSettingsProviderSystemBuilder.h"
#include "accounts/settings/SettingsDiffView.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "platform/L.h"
#include "ui/Dialogs.h"

namespace {

std::string AccountNameOf(const IAccount& account) {
    const std::string type = Authentication::CurrentAccountType(account);
    return type.empty() ? L::Get("Unknown") : Authentication::NameOfAccount(type);
}

class UserSettingsProvider final : public IUserSettingsProvider {
public:
    explicit UserSettingsProvider(std::shared_ptr<IAccount> given) : account(std::move(given)) {
        // The game of another player may suit this version.
        userChanged = account->userChanged.Subscribe([this](const auto&) { requiredVersion.reset(); });
    }

    void ShowIncompatibilityInfo(std::string minCompatibleVersion) override {
        requiredVersion = std::move(minCompatibleVersion);
    }
    // The version of the game that the player must be told to install. It is given only once while the game runs.
    std::optional<std::string> TakeRequiredVersion() {
        if (!requiredVersion || std::exchange(hasNotified, true)) return std::nullopt;
        return requiredVersion;
    }

    Routine ShowApplicationQuitView() override {
        co_yield UIViewManager::Instance()
            .ShowView<MessageBoxView>(L::Get("Ready!"),
                                      L::Get("Your game is here! Dabbleroo closes now. Start it again to play on."),
                                      L::Get("OK"))
            .WaitForClose();
    }

    Routine ChooseUserSettingsForUserSwitch(Json localPrivateSettings, Json remotePrivateSettings,
                                            EnumeratorResult<LoginPickResult> choice) override {
        co_yield DialogViewProvider().TellUnasked(
            L::Get("Two games"),
            Text::Fill(L::Get("Your account ({0}) holds a different game."), {AccountNameOf(*account)}),
            L::Get("Compare"));
        const EnumeratorResult<int> answer;
        co_yield ShowUnasked(
            [local = SettingsState::Of(localPrivateSettings), remote = SettingsState::Of(remotePrivateSettings)] {
                return UIViewManager::Instance().ShowView<UserSettingsProviderSettingsDiffView>(local, remote);
            },
            answer);
        choice.value = answer.value == UserSettingsProviderSettingsDiffView::takeAccount ? LoginPickResult::Continue
                                                                                         : LoginPickResult::Cancel;
    }

private:
    std::shared_ptr<IAccount> account;
    std::optional<std::string> requiredVersion;
    bool hasNotified = false;
    Subscription userChanged;
};

// Tells the player, when a session begins, that the game has to be updated.
class IncompatibleVersionPlacement final : public IPlacementRunnableCanBreak {
public:
    IncompatibleVersionPlacement(std::shared_ptr<UserSettingsProvider> provider, std::shared_ptr<IStoreLauncher> store,
                                 std::shared_ptr<ISystemInfo> systemInfo)
        : provider(std::move(provider)), store(std::move(store)), systemInfo(std::move(systemInfo)) {}

    std::string ID() const override { return "IncompatibleVersionPlacement"; }

    Routine Run(std::shared_ptr<IPlacementViewMediator>, EnumeratorResult<bool>) override {
        const auto required = provider->TakeRequiredVersion();
        if (!required) co_return;
        // The back key presses the last button.
        const bool hasStore = store->HasStore();
        for (bool isOpen = true; isOpen;) {
            const auto notice = UIViewManager::Instance().ShowView<MessageBoxView>(
                L::Get("New version"),
                Text::Fill(L::Get("Your game needs version {0}. This is version {1}."),
                           {*required, systemInfo->GetVersionName()}),
                L::Get(hasStore ? "Update" : "Close"), hasStore ? L::Get("Close") : std::string());
            co_yield notice.WaitForClose();
            isOpen = hasStore && notice.ClosingNumber() == 0;
            if (isOpen) store->OpenCurrentStore();
        }
    }

private:
    std::shared_ptr<UserSettingsProvider> provider;
    std::shared_ptr<IStoreLauncher> store;
    std::shared_ptr<ISystemInfo> systemInfo;
};

}  // namespace

UserSettingsProviderSystem UserSettingsProviderSystemBuilder::Build() {
    const auto& [placements, store, systemInfo, account] = needed;
    const auto provider = std::make_shared<UserSettingsProvider>(account);
    placements->RegisterRunnable(std::make_shared<IncompatibleVersionPlacement>(provider, store, systemInfo));
    return {provider};
}
template BuilderInfo BuilderOf<UserSettingsProviderSystemBuilder>();
