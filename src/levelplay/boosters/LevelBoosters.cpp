#include "levelplay/boosters/LevelBoosters.h"

#include <algorithm>

#include "engine/app/Time.h"
#include "levelplay/screen/GameView.h"

namespace {

constexpr float alphaWhileAiming = 0.25f, fadingTime = 0.12f;

}  // namespace

void LevelBoosters::Describe(Description<LevelBoosters>& type) {
    type.Extends<LevelComponent>()
        .Field("bar", &LevelBoosters::bar)
        .Field("offer", &LevelBoosters::offer)
        .Field("effects", &LevelBoosters::effects);
}

void LevelBoosters::LevelBegins() {
    isUsingOne = isAiming = false;
    for (const auto& effect : effects) Begin(*effect);
    Begin(*bar);
    bar->Initialize(session->GetAvailableIngameBoostersForThisLevel());
    Begin(*offer);
    bar->ButtonsEnabled = offer->ButtonsEnabled = [this] { return CanUseOne(); };
    On(bar->BoosterActivated, [this](InventoryItem booster) { Use(booster); });
    On(offer->BoosterActivated, [this](InventoryItem booster) { Use(booster); });

    // A booster that lasts for the whole level can't be used twice in it.
    On(session->ShieldActivated, [this] { bar->DisableButtonWithBoosterId(InventoryItem::BoosterShield); });
    On(session->Cannon()->SuperAimActivated,
       [this] { bar->DisableButtonWithBoosterId(InventoryItem::BoosterSuperAim); });
    On(session->BallQueue().TripleQueueActivated,
       [this] { bar->DisableButtonWithBoosterId(InventoryItem::BoosterSuperQueue); });
    FollowPowers();
    On(session->Cannon()->AimingStarted, [this](GameCannon::AimingState&) { isAiming = true; });
    On(session->Cannon()->AimingEnded, [this](GameCannon::AimingState&) { isAiming = false; });
}

// The boosters become transparent while the player aims, so that he sees the way of the ball through them.
void LevelBoosters::Update() {
    LevelComponent::Update();
    const float alpha = isAiming ? alphaWhileAiming : 1;
    if (shownAlpha == alpha) return;
    const float step = Time::Delta() / fadingTime;
    shownAlpha = std::clamp(alpha, shownAlpha - step, shownAlpha + step);
    for (UIWidget* widget : Owner().GetAllInTree<UIWidget>(true)) widget->SetAlpha(shownAlpha);
}

// A cat's power and a special ball can't be used in the same shot, so the buttons are off once a cat is let loose.
// During a lesson, only the booster that it teaches can be used, and costs nothing.
void LevelBoosters::FollowPowers() {
    On(session->Powers().PowerActivated, [this](GamePowers::Power&) {
        if (!session->Tutorial().CurrentStep()) bar->DisableAllButtons();
    });
    On(session->Powers().OnReset, [this] {
        if (!session->Tutorial().CurrentStep()) bar->EnableAllButtons();
    });
    On(session->Tutorial().ChangedStep, [this](const ITutorialStep* step) {
        const auto* lesson = dynamic_cast<const TutorialStep*>(step);
        if (!step)
            bar->EnableAllButtons();
        else if (lesson && lesson->dismissType == TutorialStep::DismissType::UseBooster)
            bar->DisableAllButtons(InventoryItem(lesson->useBoosterType));
        else
            bar->DisableAllButtons();
    });
}

bool LevelBoosters::CanUseOne() const {
    return session && !isUsingOne && !session->IsTurnResolving && !session->IsDeathTriggered() &&
           session->SessionState() == LevelSessionState::Playing && session->BallQueue().BallsLeft() > 0;
}

void LevelBoosters::Use(InventoryItem booster) {
    const auto& useBooster = session->Services().steps.useBooster;
    if (!useBooster) return;
    isUsingOne = true;
    Run(WaitForEnd(useBooster(booster.Text(), session->Screen)));
}

Routine LevelBoosters::WaitForEnd(Routine use) {
    co_yield OnExit{[this] { isUsingOne = false; }};
    co_yield std::move(use);
}
