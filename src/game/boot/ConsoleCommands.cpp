#include "game/boot/ConsoleCommands.h"

#include <algorithm>
#include <charconv>

#include "ads/devtools/AdTesterView.h"
#include "analytics/InstallFacts.h"
#include "base/DidYouMean.h"
#include "base/Lists.h"
#include "base/Log.h"
#include "base/Text.h"
#include "boot/FullScreenManager.h"
#include "boot/ManagerRepository.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/UserRecords.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "liveops/leveldash/LevelDash.h"
#include "liveops/mapevents/EngagementRewards.h"
#include "liveops/offers/SpecialOffers.h"
#include "platform/ApplicationExit.h"
#include "platform/SystemInfo.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberCtrl.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/Dialogs.h"
#include "ui/UIViewManager.h"

namespace {

using Arguments = std::span<const std::string>;

constexpr const char* cause = "Console";

std::shared_ptr<IInventoryManager> Inventory() { return ManagerRepository::Get<IInventoryManager>(); }

InventoryItem FindItem(const std::string& name) {
    std::vector<std::string_view> known;
    for (const InventoryItem& item : InventoryItem::All()) known.push_back(item.Text());
    for (const auto& [item, metaData] : Inventory()->GetAllMetaData()) known.push_back(item);
    if (!Contains(known, name)) Fail("there is no item '{}'{}", name, DidYouMean(name, known));
    return InventoryItem(name);
}

void Give(Arguments arguments) {
    int amount = 0;
    if (arguments.size() == 2) std::from_chars(arguments[1].data(), arguments[1].data() + arguments[1].size(), amount);
    if (amount < 1) Fail("Give takes an item and how many: Give Coin 100");
    Inventory()->Add(FindItem(arguments[0]), amount, cause);
}

void Deplete(Arguments arguments) {
    if (arguments.size() != 1) Fail("Deplete takes an item");
    const InventoryItem item = FindItem(arguments[0]);
    Inventory()->Consume(item, Inventory()->GetAmount(item), cause);
}

// Moves an object that was destroyed, which causes an error that nobody handles.
void Crash(Arguments) {
    SceneObject& object = SceneObject::Create("CrashObject");
    FiberCtrl::Pool().Run(FiberAnimation::MoveTransform(&object, vec3(0), vec3(1), {}, 2), true);
    object.Destroy();
}

// Ends the change that an earlier command may still be running.
void ChangeToSameScreen(Arguments) {
    static std::weak_ptr<Fiber> change;
    Fiber::TerminateIfAble(change.lock());
    change = Fiber::Run(ManagerRepository::Get<IFullScreenManager>()->ChangeToSameScreen());
}

void RequestInterstitial(Arguments) { ManagerRepository::Get<IInterstitialPresenter>()->RequestInterstitial(); }
void ShowInterstitial(Arguments) {
    FiberCtrl::Pool().Run(ManagerRepository::Get<IInterstitialPresenter>()->ShowInterstitial());
}
void FetchInterstitial(Arguments) { FiberCtrl::Pool().Run(FetchAndShowInterstitial()); }
void FetchVideo(Arguments) { FiberCtrl::Pool().Run(FetchAndShowTestVideo()); }

void ShowVideo(Arguments) {
    FiberCtrl::Pool().Run(
        ManagerRepository::Get<IRewardedVideoPresenter>()->ShowRewardedVideo({"Debug", {}, 0}, [](bool isCompleted) {
            UIViewManager::Instance().ShowView<MessageBoxView>(
                "Rewarded Video", fmt::format("Video completed: {}", isCompleted ? "True" : "False"), "OK");
        }));
}

Routine DeleteCloudUser() {
    co_yield ManagerRepository::Get<RequestFactory>()
        ->Make(CreateUserDeleteRequest, {}, RequestPriority::Interactive)
        ->Execute();
    const auto question = UIViewManager::Instance().ShowView<MessageBoxView>(
        "Erase and Quit?", "Quit App and erase all your hard-earned stars?", "Erase!", "", "HeartBroken");
    co_yield question.WaitForClose();
    if (question.ClosingNumber() != 0) co_return;
    VantrelPlayerPrefs::DeleteAll();
    ManagerRepository::Get<ApplicationExit>()->quit();
}

std::vector<ConsoleCommand> GameConsoleCommands() {
    return {{"", "Crash", "Test a crash", Crash},
            {"", "Give", "Give inventory items", Give},
            {"", "Deplete", "removes all of specified inventory item", Deplete},
            {"", "SycncUserSettings", "sync the user settings",
             [](Arguments) { ManagerRepository::Get<IUserSettings>()->SyncUserSettings(); }},
            {"", "DeleteCloudUser", "delete current user on the cloud",
             [](Arguments) { FiberCtrl::Pool().Run(DeleteCloudUser()); }},
            {"FullScreenManager", "ChangeToSameScreen",
             "Triggers the transition to the same screen to trigger placements "
             "as if it was going in and out of a level",
             ChangeToSameScreen},
            {"AdTest", "RequestInterstitial", "", RequestInterstitial},
            {"AdTest", "ShowInterstitial", "", ShowInterstitial},
            {"AdTest", "FetchAndShowInterstitial", "", FetchInterstitial},
            {"AdTest", "ShowRewardedVideo", "", ShowVideo},
            {"AdTest", "FetchAndShowRewardedVideo", "", FetchVideo},
            {"AdTest", "ShowMediationDebugger", "", [](Arguments) {}},  // the network here has none
            {"Ads", "RequestRewardedVideo", "Request a rewarded video.",
             [](Arguments) { ManagerRepository::Get<IRewardedVideoPresenter>()->RequestVideo(); }},
            {"Ads", "ShowRewardedVideo", "Show a rewarded video.",
             [](Arguments) {
                 FiberCtrl::Pool().Run(ManagerRepository::Get<IRewardedVideoPresenter>()->ShowRewardedVideo(
                     {"Debug", "commandHandler", 0}, [](bool) {}));
             }},
            {"Ads", "RequestInterstitial", "Request an interstitial.", RequestInterstitial},
            {"Ads", "ShowInterstitial", "Show an interstitial.", ShowInterstitial}};
}

}  // namespace

std::vector<ConsoleCommand> CollectConsoleCommands() {
    std::vector<ConsoleCommand> commands{ExecuteMethodCommand(), LogSamplesCommand(),
                                         SpecialOffers::DeactivateAllOffers()};
    std::ranges::move(GameConsoleCommands(), std::back_inserter(commands));
    std::ranges::move(LevelDashCommands(), std::back_inserter(commands));
    std::ranges::move(EngagementRewardsCommands(), std::back_inserter(commands));
    std::ranges::move(SystemInfoHelper::ConsoleCommands(), std::back_inserter(commands));
    std::ranges::move(InstallTime::ConsoleCommands(), std::back_inserter(commands));
    return commands;
}

bool RunConsoleCommand(const std::string& line) try {
    std::vector<std::string> words;
    for (const std::string_view word : Text::Split(line, ' ')) {
        if (!word.empty()) words.emplace_back(word);
    }
    const auto commands = CollectConsoleCommands();
    std::vector<std::string> names;
    for (const ConsoleCommand& command : commands)
        names.push_back(command.context.empty() ? command.name : command.context + "." + command.name);
    const auto found = std::ranges::find(names, words.empty() ? "" : words.front());
    if (found == names.end()) Fail("the commands are {}", fmt::join(names, ", "));
    commands[static_cast<std::size_t>(found - names.begin())].run(Arguments(words).subspan(1));
    return true;
} catch (const std::exception& error) {
    Log::Error("{}", error.what());
    return false;
}
