#include "base/TypeRegistry.h"
#include "boot/BuilderOf.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/endless/EndlessChallengeSystemBuilder.h"
#include "liveops/endless/climb/Checkpoints.h"
#include "liveops/endless/climb/Views.h"
#include "liveops/endless/unused/EndlessChallengeLockedView.h"
#include "map/EventMapButton.h"
#include "platform/MapPopup.h"

namespace {

Routine Invite(std::shared_ptr<EndlessChallengeHandler> handler) {
    const auto view = UIViewManager::Instance().ShowView<EndlessChallengeStartPopupView>();
    co_yield view.WaitForClose();
    if (view.ClosingNumber() == 1) co_yield handler->StartFlow();
}

Routine OpenLeaderboard(std::shared_ptr<EndlessChallengeHandler> handler, bool isReminder) {
    const EnumeratorResult<bool> wantsToPlay;
    co_yield handler->TryShowLeaderboard(isReminder, wantsToPlay);
    if (wantsToPlay) co_yield handler->StartFlow();
}

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeEndlessChallengePopups(
    const std::shared_ptr<EndlessChallengeHandler>& handler) {
    const auto start = [handler](int, MapPopupFlow& flow) {
        if (handler->IsInTheWay()) handler->End();
        const auto begin = [handler] {
            if (!handler->ShouldActivateEndlessChallenge()) return false;
            handler->ActivateEndlessChallenge();
            return true;
        };
        if (handler->ShouldActivateEndlessChallenge())
            flow.AddInvitation(ShowIf(begin, [handler] { return Invite(handler); }), begin);
    };
    const auto remind = [handler](int, MapPopupFlow& flow) {
        if (handler->IsEndlessChallengeActive() && !handler->ShouldDeactivateFeature())
            flow.AddPopup(OpenLeaderboard(handler, true));
    };
    const auto end = [handler](int, MapPopupFlow& flow) {
        if (handler->EndsUnseen())
            flow.AddSilentAction([handler] { handler->End(); });
        else if (handler->ShouldDeactivateFeature())
            flow.AddPopup(handler->TellOfEnd());
    };
    return {std::make_shared<MapPopup>("EndlessChallengeStartPopup", start),
            std::make_shared<MapPopup>("EndlessChallengeReminderPopup", remind),
            std::make_shared<MapPopup>("EndlessChallengeEndPopup", end)};
}

void RegisterEndlessChallengeTypes() {
    TypeRegistry::Add(
        MakeTypeModule<EndlessChallengeInstanceCustomData, EndlessChallengeCustomData, EndlessChallengeSetup,
                       EndlessCheckpoint, EndlessChallengeStartPopupView, EndlessChallengeLeaderboardItem,
                       EndlessChallengeLeaderboardView, EndlessChallengeEndView, EndlessChallengeEndPopupView,
                       EndlessChallengeLockedView>("endless challenge"));
}

EndlessChallengeSystem EndlessChallengeSystemBuilder::Build() {
    const auto& [features, progression, configuration, inventory, requests, account, player, analytics, maps, popups,
                 sideButtons, spinners, targeting] = needed;
    const auto handler = std::make_shared<EndlessChallengeHandler>(EndlessChallengeHandler::Services{
        features, progression, configuration, inventory, requests, account, player, analytics, maps, spinners});
    features->RegisterFeatureHandler(handler);
    targeting->RegisterTargetingParametersProvider([known = std::weak_ptr(progression)] {
        // Weak, so that the levels and the service that asks here don't keep each other alive.
        const auto levels = known.lock();
        const int left =
            levels ? levels->MaxAvailableLevelHumanNumber() - levels->GetFarthestUnlockedLevelHumanNumber() : 0;
        return JsonTable{{"levelsLeftInMainProgression", left}};
    });
    for (const auto& popup : MakeEndlessChallengePopups(handler)) popups->RegisterPopupObject(popup);
    sideButtons->Register(MakeEventMapButton({.path = "EndlessChallenge/EndlessChallengeMapButton",
                                              .timeLeft = [handler]() -> std::optional<std::string> {
                                                  if (!handler->IsEndlessChallengeActive()) return {};
                                                  return handler->GetTimeRemainingForEndlessChallengeAsString();
                                              },
                                              .open = [handler] { return OpenLeaderboard(handler, false); },
                                              .tellNews = [handler] { return Invite(handler); }}));
    return {handler};
}
template BuilderInfo BuilderOf<EndlessChallengeSystemBuilder>();
