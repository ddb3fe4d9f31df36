#include <algorithm>

#include "engine/app/Time.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "liveops/seasonpass/views/SeasonPassViews.h"
#include "platform/L.h"
#include "runtime/FiberHelper.h"
#include "ui/Dialogs.h"
#include "ui/RunBehind.h"

namespace {

using enum SeasonPassRewardsCategoryEnum;

// Whether the track should open by itself. It does so for the first time in a season, when new points have reached a
// stage beyond the one at the beginning of the last level, and once after the start of the game if the season's
// settings ask for that.
class SeasonPassMainViewShowCondition final {
public:
    SeasonPassMainViewShowCondition(SeasonPassModel given, SeasonPassFlow& flow, IAccount* account,
                                    IPlayFlowEvents& playFlows)
        : model(std::move(given)) {
        levelBegins =
            playFlows.PlayFlowCreated.Subscribe([this](auto&&...) { stageBefore = model.progression->GetStage(); });
        pointsAdded = model.progression->SeasonPassPointsAdded.Subscribe([this] {
            if (model.progression->GetStage() > stageBefore) hasReachedStage = true;
        });
        if (account) userChanged = account->userChanged.Subscribe([this](auto&&...) { hasReachedStage = false; });
        shown = flow.Shown.Subscribe([this] {
            hasReachedStage = false;
            wasShown = true;
        });
    }

    bool IsDue() const {
        if (!model.assets->AreAssetsReady() || model.activation->SeasonPassRequiresClientUpdate()) return false;
        const auto* data = model.handler->GetFeatureInstanceCustomData();
        if (hasReachedStage || !data->MainViewShownForCurrentFeatureInstance) return true;
        if (wasShown) return false;
        const auto season = model.handler->GetFeatureInstanceMetaData();
        const auto& context = season->SeasonPassMainViewContextConfig;
        const auto canClaim = [this](const SeasonPassRewardsConfig& stage) {
            return model.progression->CanClaim(Free, stage) || model.progression->CanClaim(Premium, stage);
        };
        return (context.ShowMainViewOnAppLaunchNonPurchaser && !data->SeasonPassPurchased) ||
               (context.ShowMainViewOnAppLaunchUnclaimedRewards && std::ranges::any_of(season->Rewards, canClaim));
    }

private:
    SeasonPassModel model;
    int stageBefore = 0;  // at the beginning of the last level
    bool hasReachedStage = false, wasShown = false;
    Subscription levelBegins, pointsAdded, userChanged, shown;
};

class SeasonPassMainViewPlacementRunnable final
    : public IPlacementRunnableCanBreak,
      public std::enable_shared_from_this<SeasonPassMainViewPlacementRunnable> {
public:
    SeasonPassMainViewPlacementRunnable(SeasonPassModel given, std::shared_ptr<SeasonPassFlow> flow,
                                        std::shared_ptr<SeasonPassScreens> screens, std::shared_ptr<MapNews> news,
                                        std::shared_ptr<IAccount> givenAccount, IPlayFlowEvents& playFlows)
        : model(std::move(given)),
          flow(std::move(flow)),
          screens(std::move(screens)),
          news(std::move(news)),
          account(std::move(givenAccount)),
          condition(model, *this->flow, account.get(), playFlows) {}

    std::string ID() const override { return "SeasonPassMainView"; }

    Routine Run(std::shared_ptr<IPlacementViewMediator> views, EnumeratorResult<bool> breakFlow) override {
        if (!IsRunning()) co_return;
        if (condition.IsDue()) {
            if (news->MayInvite()) {
                const EnumeratorResult<bool> hasProfile;
                co_yield EnsureProfile(hasProfile);
                if (!hasProfile.value || !IsRunning()) co_return;
            }
            if (!news->TryInvite("SeasonPassMapButton")) co_return;
            if (model.handler->GetFeatureInstanceCustomData()->MainViewShownForCurrentFeatureInstance)
                news->ShowsPresents();
            co_yield flow->Run(views.get(), breakFlow);
            if (breakFlow.value) co_return;
        }
        if (news->MayInvite() && !news->hasSeenWindow) co_yield Remind(views, breakFlow);
    }

private:
    // Whether the season is running. When its time is over, it only waits for its last view.
    bool IsRunning() const {
        return model.activation->IsSeasonRunning() && !model.activation->ShouldDeactivateFeature();
    }

    Routine Remind(std::shared_ptr<IPlacementViewMediator> views, EnumeratorResult<bool> breakFlow) {
        const int frame = Time::FrameCount();
        co_yield screens->ShowReminderIfDue(views.get(), breakFlow);
        if (Time::FrameCount() != frame) news->Invites();
    }

    // Nobody has asked for the season, so the player waits only for a moment. A slower answer is awaited beside the
    // game, and the season has its turn at the next return to the map.
    Routine EnsureProfile(EnumeratorResult<bool> hasProfile) {
        constexpr double patience = 5;
        hasProfile.value = !account || account->HasValidProfile();
        if (hasProfile.value || !ensuring->IsTerminated()) co_return;
        ensuring->Start(account->EnsureProfileExists({}));
        const auto isOver = [ensuring = ensuring, end = Time::RealTime() + patience] {
            return ensuring->IsTerminated() || Time::RealTime() >= end;
        };
        co_yield RunBehind(DialogViewProvider().ShowSpinnerView(L::Get("Please wait")), FiberHelper::WaitUntil(isOver));
        hasProfile.value = account->HasValidProfile();
    }

    SeasonPassModel model;
    std::shared_ptr<SeasonPassFlow> flow;
    std::shared_ptr<SeasonPassScreens> screens;
    std::shared_ptr<MapNews> news;
    std::shared_ptr<IAccount> account;
    SeasonPassMainViewShowCondition condition;
    std::shared_ptr<Fiber> ensuring = std::make_shared<Fiber>();
};

}  // namespace

std::shared_ptr<IPlacementRunnable> MakeSeasonPassMainViewRunnable(
    SeasonPassModel model, std::shared_ptr<SeasonPassFlow> flow, std::shared_ptr<SeasonPassScreens> screens,
    std::shared_ptr<MapNews> news, std::shared_ptr<IAccount> account, IPlayFlowEvents& playFlows) {
    return std::make_shared<SeasonPassMainViewPlacementRunnable>(std::move(model), std::move(flow), std::move(screens),
                                                                 std::move(news), std::move(account), playFlows);
}
