#include "base/TypeRegistry.h"
#include "boot/BuilderOf.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/endless/EndlessChallengeSystemBuilder.h"
#include "liveops/endless/climb/Checkpoints.h"
#include "liveops/endless/climb/Views.h"
#include "liveops/endless/unused/EndlessChallengeLockedView.h"
#include "map/EventMapButton.h"

namespace {

class EndlessChallengePopup : public IMapPopup {
public:
    explicit EndlessChallengePopup(std::shared_ptr<EndlessChallengeHandler> handler) : handler(std::move(handler)) {}

protected:
    const std::shared_ptr<EndlessChallengeHandler> handler;
};

Routine Invite(std::shared_ptr<EndlessChallengeHandler> handler) {
    const auto view = UIViewManager::Instance().ShowView<EndlessChallengeStartPopupView>();
    co_yield view.WaitForClose();
    if (view.ClosingNumber() == 1) co_yield handler->StartFlow();
}

class EndlessChallengeStartPopup final : public EndlessChallengePopup {
public:
    using EndlessChallengePopup::EndlessChallengePopup;
    std::string_view Name() const override { return "EndlessChallengeStartPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (handler->ShouldActivateEndlessChallenge())
            flow.AddInvitation(Start(handler), [handler = handler] { return Begin(*handler); });
    }

private:
    static bool Begin(EndlessChallengeHandler& handler) {
        if (!handler.ShouldActivateEndlessChallenge()) return false;
        handler.ActivateEndlessChallenge();
        return true;
    }
    static Routine Start(std::shared_ptr<EndlessChallengeHandler> handler) {
        if (Begin(*handler)) co_yield Invite(handler);
    }
};

Routine OpenLeaderboard(std::shared_ptr<EndlessChallengeHandler> handler, bool isReminder) {
    const EnumeratorResult<bool> wantsToPlay;
    co_yield handler->TryShowLeaderboard(isReminder, wantsToPlay);
    if (wantsToPlay) co_yield handler->StartFlow();
}

class EndlessChallengeReminderPopup final : public EndlessChallengePopup {
public:
    using EndlessChallengePopup::EndlessChallengePopup;
    std::string_view Name() const override { return "EndlessChallengeReminderPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (handler->IsEndlessChallengeActive() && !handler->ShouldDeactivateFeature())
            flow.AddPopup(OpenLeaderboard(handler, true));
    }
};

class EndlessChallengeEndPopup final : public EndlessChallengePopup {
public:
    using EndlessChallengePopup::EndlessChallengePopup;
    std::string_view Name() const override { return "EndlessChallengeEndPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (!handler->ShouldDeactivateFeature()) return;
        if (handler->HighestRow() > 0)
            flow.AddPopup(handler->TellOfEnd());
        else
            flow.AddSilentAction([handler = handler] { handler->End(); });
    }
};

}  // namespace

void RegisterEndlessChallengeTypes() {
    TypeRegistry::Add(
        MakeTypeModule<EndlessChallengeInstanceCustomData, EndlessChallengeCustomData, EndlessChallengeSetup,
                       EndlessCheckpoint, EndlessChallengeStartPopupView, EndlessChallengeLeaderboardItem,
                       EndlessChallengeLeaderboardView, EndlessChallengeEndView, EndlessChallengeEndPopupView,
                       EndlessChallengeLockedView>("endless challenge"));
}

EndlessChallengeSystem EndlessChallengeSystemBuilder::Build() {
    const auto& [features, progression, configuration, inventory, requests, account, analytics, maps, popups,
                 sideButtons, spinners, targeting] = needed;
    const auto handler = std::make_shared<EndlessChallengeHandler>(EndlessChallengeHandler::Services{
        features, progression, configuration, inventory, requests, account, analytics, maps, spinners});
    features->RegisterFeatureHandler(handler);
    targeting->RegisterTargetingParametersProvider([known = std::weak_ptr(progression)] {
        // Weak, so that the levels and the service that asks here don't keep each other alive.
        const auto levels = known.lock();
        const int left =
            levels ? levels->MaxAvailableLevelHumanNumber() - levels->GetFarthestUnlockedLevelHumanNumber() : 0;
        return JsonTable{{"levelsLeftInMainProgression", left}};
    });
    popups->RegisterPopupObject(std::make_shared<EndlessChallengeStartPopup>(handler));
    popups->RegisterPopupObject(std::make_shared<EndlessChallengeReminderPopup>(handler));
    popups->RegisterPopupObject(std::make_shared<EndlessChallengeEndPopup>(handler));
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
