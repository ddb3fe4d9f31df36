#include "game/boot/InitializationObjects.h"

#include "analytics/Attribution.h"
#include "analytics/CrashReporting.h"
#include "analytics/GameAnalytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/AutomaticBootstrapper.h"
#include "boot/Constants.h"
#include "boot/FullScreenManager.h"
#include "boot/ManagerRepository.h"
#include "boot/RequestSwitch.h"
#include "cloud/client/VantrelRequest.h"
#include "content/CacheFolder.h"
#include "engine/app/Application.h"
#include "engine/net/HttpClient.h"
#include "game/flows/CloudCurtain.h"
#include "inventory/IUnlimitedItems.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/flow/QuitConsequences.h"
#include "liveops/features/IPrerequisites.h"
#include "lobby/Achievements.h"
#include "map/EventEntrance.h"
#include "map/SagaMapView.h"
#include "notifications/DesktopNotices.h"
#include "platform/ActivityManager.h"
#include "platform/ApplicationExit.h"
#include "platform/DeviceAccess.h"
#include "platform/GameSessions.h"
#include "platform/L.h"
#include "platform/SystemInfo.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/ShopManagerSystemBuilder.h"
#include "ui/UIViewManager.h"

namespace {

// Adds what the views did last to crash logs.
class CrashLogDecorator final : public ICrashLogDecorator {
public:
    std::string GetDecoratorName() const override { return "Client"; }
    Json GetExtraData() const override {
        Json::List actions;
        for (const auto& [what, frame, viewStack] : UIViewManager::Instance().RecentActions()) {
            const Json::List stack(viewStack.begin(), viewStack.end());
            actions.push_back(JsonTable{{"action", what}, {"frame", frame}, {"stack", stack}});
        }
        return JsonTable{{"ZarfUIDebugData", JsonTable{{"actions", std::move(actions)}}}};
    }
};

class GameSessionManagerProvider final : public IGameSessionManagerProvider {
public:
    std::shared_ptr<const GameSessionConfig> Configuration() const override {
        return ManagerRepository::Get<IConfigurationManager>()->GetConfig<GameSessionConfig>();
    }
    bool IsOnAMap() const override { return UIViewManager::Instance().FindView<SagaMapView>(); }
};

}  // namespace

void AddInitializationObjects(AutomaticBootstrapper& added, Application& application,
                              const std::filesystem::path& constantsFile) {
    const auto constants = std::make_shared<ConstantsProvider>(ReadConstants(constantsFile));
    VantrelPlayerPrefs::SetGameSecret(constants->GetConstantValue("SHARED_GAME_SECRET"));
    if (const auto authorities = constants->GetConstantValue("TRUSTED_AUTHORITIES"); !authorities.empty())
        HttpClient::TrustAlso(authorities);
    DeviceFacts facts = DeviceFacts::Read(application.DataFolder());
    facts.versionName = constants->GetConstantValue("VERSION_NAME");
    facts.versionCode = std::stoi(constants->GetConstantValue("VERSION_CODE"));
    SystemInfoHelper::SetFacts(std::move(facts));
    added.AddBuildResult<ConstantsProvider, IConstantsProvider>(constants);
    added.AddBuildResult<ApplicationLifeCycleEvents, IApplicationLifeCycleEvents>(
        std::make_shared<ApplicationLifeCycleEvents>(ActivityManager::onResumeEvent));
    added.AddBuildResult<CrashLogDecorator, ICrashLogDecorator>(std::make_shared<CrashLogDecorator>());
    added.AddBuildResult<GameSessionManagerProvider, IGameSessionManagerProvider>(
        std::make_shared<GameSessionManagerProvider>());
    added.AddBuildResult(
        std::make_shared<StringFormattingOptions>(StringFormattingOptions{.thousandSeparatorOverride = ' '}));
    added.AddBuildResult<CloudTransition, IFullScreenTransition>(std::make_shared<CloudTransition>());
    added.AddBuildResult(std::make_shared<IPlayFlowEvents>());
    added.AddBuildResult<QuitConsequencesController, IQuitConsequencesController>(
        std::make_shared<QuitConsequencesController>());
    added.AddBuildResult(std::make_shared<EventEntrances>());
    added.AddBuildResult<AchievementsHelper, AchievementsManager::IAchievementsHelper>(
        std::make_shared<AchievementsHelper>());
    added.AddBuildResult(std::make_shared<UnlimitedItemsProvider>());
    added.AddBuildResult<ShopManagerInterface, IShopManagerInterface>(std::make_shared<ShopManagerInterface>());
    added.AddBuildResult(std::make_shared<ExpirationConfiguration>(ExpirationConfiguration{TimeSpan::FromDays(30)}));
    added.AddBuildResult(std::make_shared<CacheFolder>(CacheFolder{application.DataFolder() / "cache"}));
    added.AddBuildResult(std::make_shared<ApplicationExit>(ApplicationExit{[&application] { application.Quit(); }}));
    added.AddBuildResult(MakeDesktopNotices(application));
    added.AddBuildResult<AnalyticsContext, IAnalyticsContextProvider>(std::make_shared<AnalyticsContext>());
    added.AddBuildResult(std::make_shared<VantrelRequestConfiguration>(
        VantrelRequestConfiguration{.pauseRequests = RequestSwitch::AreRequestsBlocked}));
    added.AddBuildResult<AttributionForceSKAdNetworkHandling, IForceSKAdNetworkHandling>(
        std::make_shared<AttributionForceSKAdNetworkHandling>());
    added.AddBuildResult<DesktopAccess, IDeviceAccess>(std::make_shared<DesktopAccess>());
    added.AddBuildResult<AttributionLog, IAttributionSdk>(std::make_shared<AttributionLog>());
}
