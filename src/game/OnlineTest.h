// Players with several devices, and devices with several players, against one peer. A device is a folder that outlives
// the games on it; one game runs at a time. Try with whatever a player owns: a second device, a second player, and a
// game that is killed:
//
//   { QuietGame phone = Start("phone", "Ida Holm"); phone.SignIn(); phone.Buy("coinpack1"); phone.Kill(); }
//   QuietGame tablet = Start("tablet", "Ida Holm");
#pragma once

#include <gtest/gtest.h>

#include "accounts/settings/SettingsDiffView.h"
#include "base/DateTime.h"
#include "base/SystemClock.h"
#include "boot/Constants.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "engine/device/NativeAlert.h"
#include "game/TestBoots.h"
#include "inventory/IInventoryManager.h"
#include "liveops/features/IFeatureManager.h"
#include "peer/Peer.h"
#include "platform/ActivityManager.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/IPurchaseFlow.h"
#include "shop/IShopManager.h"
#include "ui/Dialogs.h"

// Runs frames until `isSo` is true. Servers take real time, so frames aren't counted while it waits for them.
inline bool Await(Application& application, const std::function<bool()>& isSo) {
    for (int i = 0; i < 20000 && !isSo(); ++i) {
        application.Frame();
    }
    return isSo();
}

// A device's data, which go back to where they were when the game was killed.
struct DeviceData {
    const std::filesystem::path folder;
    std::filesystem::path copy = {};
    void Keep() {
        VantrelPlayerPrefs::Save();
        copy = folder.string() + ".killed";
        std::filesystem::copy(folder, copy, std::filesystem::copy_options::recursive);
    }
    ~DeviceData() {
        if (copy.empty()) return;
        Files::Delete(folder);
        std::filesystem::rename(copy, folder);
    }
};

// A game that runs from here to the end of its block.
template <class TestBoot>
class OnlineGame {
public:
    OnlineGame(const std::filesystem::path& device, const std::filesystem::path& constants, glm::ivec2 size = {64, 96})
        : data{device},
          application({.title = "online", .width = size.x, .height = size.y, .isHeadless = true, .dataFolder = device}),
          boot(std::make_shared<TestBoot>(application, constants)) {
        boot->Start();
        while (!boot->HasBooted() && !boot->HasFailed()) application.Frame();
    }

    template <class T>
    std::shared_ptr<T> Get() const {
        return boot->GetBuildResults().template Get<T>();
    }
    bool Await(const std::function<bool()>& isSo) { return ::Await(application, isSo); }
    // Hears of the events that are planned by now. The synchronization doesn't ask again while an older question is
    // under way.
    void AskForEvents() {
        const auto features = Get<IFeatureManager>();
        Run(features->WaitForFeatureListUpdate());
        features->UpdateFeatureLists({});
        Run(features->WaitForFeatureListUpdate());
    }
    void Frames(int count) {
        while (count-- > 0) application.Frame();
    }
    void Run(const Routine& routine) {
        const auto fiber = Fiber::Run(routine);
        EXPECT_TRUE(Await([&] { return fiber->IsTerminated(); }));
    }
    bool Play(const std::string& script) { return PlayScript(application, script); }

    void SignIn() {
        const auto account = Get<IAccount>();
        if (account->IsUserLoggedIn()) return;
        const EnumeratorResult<SignInOutcome> outcome;
        Run(account->DoLogin("facebook", outcome));
        EXPECT_EQ(outcome.value, SignInOutcome::Succeeded);
    }
    // He signs in, whoever has played here before, and takes his account's game.
    void TakeOwnGame() {
        if (Get<IAccount>()->IsUserLoggedIn()) SignOut();
        SignIn();
        EXPECT_TRUE(Await([&] {
            UIView* question = UIViewManager::Instance().GetTopLayerView();
            if (question) question->Close(UserSettingsProviderSettingsDiffView::takeAccount);
            return Get<IUserSettings>()->Owner() == Get<IAccount>()->GetCloudUser()->PlayerId();
        }));
    }
    void SignOut() { Run(Get<IAccount>()->DoLogout({}, {.silentLogout = true})); }
    // The player comes back to the game: it tells what has changed here, and hears what has changed elsewhere.
    void Synchronize() {
        ActivityManager::Resume();
        // The synchronizer does one thing at a time, so three rounds do all.
        for (int i = 0; i < 3; ++i) {
            Get<ICloudSynchronizableDataDistributor>()->Deliver();  // as the map does when it comes
            Run(Get<IUserSettings>()->SyncUserSettingsAndWaitForFinish());
        }
    }
    using PurchaseStatus = InAppPurchase::PurchaseStatus;
    // Buys a product for money, as the shop does. The pretended store takes none. What it says is read and closed.
    void Buy(std::string_view product, PurchaseStatus expected = PurchaseStatus::Succeeded) {
        const auto products = Get<InAppPurchase::IProducts>();
        EXPECT_TRUE(Await([&] { return products->HasStoreReadyProducts(); }));
        const auto found =
            products->GetProductFromIdentifier(InAppPurchase::InAppProductVantrelInfo::FullIdentifier(product));
        const EnumeratorResult<InAppPurchase::PurchaseResult> result;
        const auto fiber = Fiber::Run(BuyAndGive(
            found, Get<InAppPurchase::IPurchaseFlowFactory>()->CreatePurchaseFlow(), Get<IShopManager>(), result));
        EXPECT_TRUE(Await([&] {
            auto* told = UIViewManager::Instance().FindView<MessageBoxView>();
            if (told && expected != PurchaseStatus::Succeeded) told->Close(0);
            return fiber->IsTerminated();
        }));
        EXPECT_EQ(result.value.Status, expected);
    }
    int Coins() const { return Get<IInventoryManager>()->Coins(); }

    // The system ends the game here. What it stores from now on, its last words included, is lost.
    void Kill() { data.Keep(); }

private:
    // Gives the product in the same step in which it is paid.
    static Routine BuyAndGive(std::shared_ptr<const InAppPurchase::InAppProduct> product,
                              std::shared_ptr<InAppPurchase::IPurchaseFlow> flow, std::shared_ptr<IShopManager> shop,
                              EnumeratorResult<InAppPurchase::PurchaseResult> result) {
        co_yield flow->DoPurchase(product, result);
        if (result.value.Status == PurchaseStatus::Succeeded) shop->HandleIapSuccess(*product, result);
    }

    DeviceData data;  // goes last
    Application application;
    std::shared_ptr<TestBoot> boot;
};
using QuietGame = OnlineGame<QuietBoot>;
using MapGame = OnlineGame<MapBoot>;

// The player says yes to whatever the device asks.
struct OnlineTest : testing::Test {
    OnlineTest() {
        // What comes once a day would come twice if midnight came in the middle of a test.
        const auto now = DateTime::Now().GetParts();
        if (now.hour == 23 && now.minute >= 50) SystemClock::LetPass(std::chrono::minutes(10));
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        peer = std::make_unique<Peer>(folder / "peer", ReadConstants());
    }
    ~OnlineTest() override { NativeAlert::SetPresenter(presenter); }

    // Starts the game on a device. The person is who may sign in to the social network there; without one the game has
    // no connection.
    template <class Game = QuietGame>
    Game Start(const std::string& device, const std::string& person = {}) {
        return {folder / device, person.empty() ? "" : ConstantsOf(person)};
    }
    std::filesystem::path ConstantsOf(const std::string& person) const {
        const auto file = folder / (person + ".txt");
        Files::Write(file, *Files::Read(folder / "peer/constants.txt") + "SOCIAL_PERSON " + person + "\n");
        return file;
    }

    const std::filesystem::path folder = testing::TempDir();
    std::unique_ptr<Peer> peer;
    const NativeAlert::Presenter presenter =
        NativeAlert::SetPresenter([](const NativeAlert& alert) { alert.answered(0); });
};
