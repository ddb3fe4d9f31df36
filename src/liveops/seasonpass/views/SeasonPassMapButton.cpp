#include "liveops/seasonpass/views/SeasonPassMapButton.h"

#include "liveops/seasonpass/views/SeasonPassViews.h"
#include "map/EventMapButton.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"

void SeasonPassMapButton::Describe(Description<SeasonPassMapButton>& type) {
    type.Extends<Component>()
        .Field("pointAnimationPivot", &SeasonPassMapButton::pointAnimationPivot)
        .Field("targetPosition", &SeasonPassMapButton::targetPosition)
        .Field("pointsAmount", &SeasonPassMapButton::pointsAmount)
        .Field("animationCurve", &SeasonPassMapButton::animationCurve)
        .Field("waitDuration", &SeasonPassMapButton::waitDuration);
}

Routine SeasonPassMapButton::AnimatePoints(Handle<SeasonPassMapButton> button, int points) {
    const HeldInput held;
    const Handle<SceneObject> badge = button->pointAnimationPivot;
    const vec3 place = badge->LocalPosition(), size = badge->LocalScale();
    button->pointsAmount->SetText(fmt::format("x{}", points));
    badge->SetActive(true);
    co_yield FiberAnimation::ScaleTransform(badge, vec3(0), size, button->animationCurve,
                                            button->animationCurve.Length());
    co_yield FiberHelper::Wait(button ? button->waitDuration : 0);
    if (!button) co_return;
    const Curve linear = Curve::Linear(0, 0, 1, 1);
    co_yield FiberHelper::RunParallel(
        {FiberAnimation::ScaleTransform(badge, size, vec3(0), linear, 0.5f),
         FiberAnimation::MoveTransform(badge, badge->Position(), button->targetPosition->Position(), linear, 0.5f)});
    if (!badge) co_return;
    badge->SetActive(false);
    badge->SetLocalPosition(place);
    badge->SetLocalScale(size);
}

namespace {

// New points fly while the player comes back to the map: "SeasonPassTokens".
class SeasonPassMapButtonTokensPlacement final
    : public ISeasonPassMapButtonTokensPlacement,
      public IPlacementRunnableNoBreak,
      public std::enable_shared_from_this<SeasonPassMapButtonTokensPlacement> {
public:
    SeasonPassMapButtonTokensPlacement(SeasonPassModel given, IUserSettings& settings, IAccount* account,
                                       ISideButtonsAreaLifecycleHandler& buttonEvents)
        : model(std::move(given)) {
        UpdateLastKnownPoints();
        buttonCreated = buttonEvents.SideMapButtonControllerCreated.Subscribe([this](ISideMapButtonController& one) {
            if (auto* created = one.GetSideMapButtonInstance().Owner().Get<SeasonPassMapButton>()) button = created;
        });
        // When a player signs in, the points that he brings along count as seen.
        if (!account) return;
        userChanged = account->userChanged.Subscribe([this](auto&&...) { isSomebodyElse = true; });
        settingsSynced = settings.settingsSynced.Subscribe([this] {
            if (std::exchange(isSomebodyElse, false)) UpdateLastKnownPoints();
        });
    }

    void UpdateLastKnownPoints() override {
        season = model.activation->FeatureID();
        lastKnownPoints = model.progression->GetPoints();
    }

    std::string ID() const override { return "SeasonPassTokens"; }
    Routine Run(std::shared_ptr<IPlacementViewMediator>) override {
        const auto metadata = model.handler->GetFeatureInstanceMetaData();
        if (!button || !button->Owner().IsActive() || !model.activation->IsSeasonRunning() || !metadata ||
            model.progression->GetPoints() >= metadata->TotalPoints())
            return {};
        const int known = season == model.activation->FeatureID() ? lastKnownPoints : 0;
        UpdateLastKnownPoints();
        return lastKnownPoints > known ? SeasonPassMapButton::AnimatePoints(button, lastKnownPoints - known)
                                       : Routine();
    }

private:
    SeasonPassModel model;
    Handle<SeasonPassMapButton> button;
    std::string season;
    // The points of this season that the player has seen fly, or that he had when the game was started.
    int lastKnownPoints = 0;
    bool isSomebodyElse = false;
    Subscription buttonCreated, userChanged, settingsSynced;
};

bool IsButtonThere(const SeasonPassModel& model) {
    return model.activation->IsSeasonRunning() && !model.activation->ShouldDeactivateFeature() &&
           model.assets->AreAssetsReady() && model.activation->AreRequirementsMet();
}

}  // namespace

std::shared_ptr<ISeasonPassMapButtonTokensPlacement> JoinSeasonPassMapButton(
    SeasonPassModel model, std::shared_ptr<SeasonPassFlow> flow, IUserSettings& settings, IAccount* account,
    ISideMapButtonControllerProviderRegistry& sideButtons, ISideButtonsAreaLifecycleHandler& buttonEvents,
    IPlacementRunnableRegistry& placements) {
    sideButtons.Register(
        MakeEventMapButton({.path = "SeasonPass/SeasonPassMapButton",
                            .timeLeft = [model]() -> std::optional<std::string> {
                                if (!IsButtonThere(model)) return {};
                                return model.activation->TimeLeft(TimeFormatOptions::DetailedDaysFormatting);
                            },
                            .open = [flow] { return flow->Run(); },
                            .wantsAttention =
                                [rewards = model.rewards] {
                                    return !rewards->GetAllUnclaimedRewardsForCurrentPassAggregated().empty();
                                }}));
    const auto tokens =
        std::make_shared<SeasonPassMapButtonTokensPlacement>(std::move(model), settings, account, buttonEvents);
    placements.RegisterRunnable(tokens, PlacementIdentifier::PreAnimateAvatar, PlacementBehavior::Unskippable);
    return tokens;
}
