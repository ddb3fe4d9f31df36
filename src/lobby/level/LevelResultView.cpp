#include "lobby/LevelResultView.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Screen.h"
#include "engine/app/Time.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/LevelVisuals.h"
#include "levels/MainProgressionManager.h"
#include "lobby/HighscorePanel.h"
#include "platform/L.h"
#include "presentation/IAudioManager.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

// How wide the screen is: 0 for phones of 9 : 16 and taller ones, 1 from 2 : 3 on.
float WideScreen() {
    const float aspect = static_cast<float>(Screen::Width()) / static_cast<float>(Screen::Height());
    return std::clamp((aspect - 9.0f / 16) / (2.0f / 3 - 9.0f / 16), 0.0f, 1.0f);
}

template <class T>
T AspectBlend(T tall, T wide) {
    return tall + (wide - tall) * WideScreen();
}

// Whether the main map has no level behind this one yet.
bool IsLast(const LevelProxy& level) {
    const auto* progression = MainProgressionManager::Instance();
    return progression && level.GetMapIdentifier() == "Main" && level.IndexPath().size() == 1 &&
           level.Index() >= progression->MaxAvailableLevel();
}

}  // namespace

void LevelResultView::AnimatedStar::Describe(Description<AnimatedStar>& type) {
    type.Field("star", &AnimatedStar::star)
        .Field("glow", &AnimatedStar::glow)
        .Field("start", &AnimatedStar::start)
        .Field("colorPulsator", &AnimatedStar::colorPulsator)
        .Field("starGlitter", &AnimatedStar::starGlitter)
        .Field("confetti", &AnimatedStar::confetti);
}

void LevelResultView::Describe(Description<LevelResultView>& type) {
    type.Extends<UIView>()
        .Field("scoreLabel", &LevelResultView::scoreLabel)
        .Field("stars", &LevelResultView::stars)
        .Field("hideUntilAnimated", &LevelResultView::hideUntilAnimated)
        .Field("buttonMap", &LevelResultView::buttonMap)
        .Field("buttonRetry", &LevelResultView::buttonRetry)
        .Field("buttonNext", &LevelResultView::buttonNext)
        .Field("centerButton", &LevelResultView::centerButton)
        .Field("skipButton", &LevelResultView::skipButton)
        .Field("appearAnimation", &LevelResultView::appearAnimation)
        .Field("endUIAnimation", &LevelResultView::endUIAnimation)
        .Field("payoffPivot", &LevelResultView::payoffPivot)
        .Field("levelResultPayoff", &LevelResultView::levelResultPayoff)
        .Field("piggyBankCollector", &LevelResultView::piggyBankCollector)
        .Field("highscorePanel", &LevelResultView::highscorePanel)
        .Field("aboveHighscores", &LevelResultView::aboveHighscores);
    type.Field("payoffPivotPosStart4_3", &LevelResultView::payoffPivotPosStart4_3)
        .Field("payoffPivotPosEnd4_3", &LevelResultView::payoffPivotPosEnd4_3)
        .Field("payoffPivotPosStart16_9", &LevelResultView::payoffPivotPosStart16_9)
        .Field("payoffPivotPosEnd16_9", &LevelResultView::payoffPivotPosEnd16_9)
        .Field("payOffScaleStart4_3", &LevelResultView::payOffScaleStart4_3)
        .Field("payOffScaleEnd4_3", &LevelResultView::payOffScaleEnd4_3)
        .Field("payOffScaleStart16_9", &LevelResultView::payOffScaleStart16_9)
        .Field("payOffScaleEnd16_9", &LevelResultView::payOffScaleEnd16_9);
    type.Message("DismissClicked", &LevelResultView::DismissClicked)
        .Message("RetryButtonClicked", &LevelResultView::RetryButtonClicked)
        .Message("NextButtonClicked", &LevelResultView::NextButtonClicked)
        .Message("SkipPressed", &LevelResultView::SkipPressed);
}

// ---- Before it is seen

void LevelResultView::ViewLoad(const ViewParameters&) {
    if (const auto* won = Parameter<std::shared_ptr<LevelSession>>(0)) session = *won;
    // After the first victory in a level there is only one button, which leads on.
    if (session && session->FirstTimeCompleted()) {
        buttonMap->SetActive(false);
        buttonRetry->SetActive(false);
        buttonNext->SetParent(centerButton.Get());
        buttonNext->SetLocalPosition(vec3(0));
        buttonNext->Need<UIInstantiator>().GetInstance<UIButton>()->clickOnEscapeKey = true;
    }
    if (session && IsLast(session->Level()))
        buttonNext->Need<UIInstantiator>().GetInstance<ButtonWithTitle>()->SetTitle(L::Get("To the map"));
    for (AnimatedStar& star : stars) star.endPosition = star.star->Owner().LocalPosition();
    SetDefaults();
    GameView::SetMusic(nullptr);
    LoadPayoff();
    ShowHighscores();
    finalStepDelay = 5;
}

void LevelResultView::ShowHighscores() {
    const LevelProxy level = session ? session->Level() : LevelProxy::Invalid;
    if (!highscorePanel || !HighscorePanel::IsAvailable(level)) return;
    hasHighscores = true;
    FitHighscores();
    highscorePanel->Owner().SetActive(true);
    auto* panel = highscorePanel->GetInstance<HighscorePanel>();
    highscoresGone = panel->Gone.Subscribe([this] {
        hasHighscores = false;
        const vec3 place = aboveHighscores->LocalPosition();
        routines.Run(FiberAnimation::MoveLocalTransform(aboveHighscores, place, LowerEdge(), {}, 0.2f));
        routines.Run(FiberAnimation::ScaleTransform(aboveHighscores, aboveHighscores->LocalScale(), vec3(1), {}, 0.2f));
    });
    panel->isWatched = false;  // until the stars have been shown
    panel->Initialize(level);
}

vec3 LevelResultView::LowerEdge() const { return {0, -Element().Size().y / 2, 0}; }

// Scales everything down on low screens.
void LevelResultView::FitHighscores() {
    if (!hasHighscores) return;
    constexpr float heightOfAll = 1110;
    const float scale = std::min(1.0f, Element().Size().y / heightOfAll);
    aboveHighscores->SetLocalPosition(LowerEdge() + vec3(0, GetElementSize(highscorePanel->Owner()).y * scale, 0));
    aboveHighscores->SetLocalScale(scale);
}

void LevelResultView::SetDefaults() {
    scoreLabel->SetText("");
    for (const AnimatedStar& star : stars) star.star->Owner().SetActive(false);
    for (const auto& object : hideUntilAnimated) object->SetActive(false);
    appearAnimation->Sample(0.01f);
    endUIAnimation->Sample(0.01f);
}

void LevelResultView::LoadPayoff() {
    PlacePayoff(0);
    levelResultPayoff->LoadPayoff(session ? session->Level().NumberOfStarsFromPoints(session->Points()) : 3);
    payoffSkeleton = levelResultPayoff->GetSkeleton();
    sounds = SoundDatabase::Instance().GetPayoffSFXMap();
    if (!payoffSkeleton) return;
    if (AnimationState* state = payoffSkeleton->GetState())
        skeletonEvent = state->event.Subscribe([this](int, const SkeletonEvent& event) {
            if (const auto sound = sounds.find(event.key.name); sound != sounds.end()) sound->second->Play();
        });
    payoffSkeleton->PlayAnimation(0, "Payoff_In_Loop", true);
}

void LevelResultView::PlacePayoff(float way) {
    payoffWay = way;
    const vec3 start = AspectBlend(payoffPivotPosStart16_9, payoffPivotPosStart4_3),
               end = AspectBlend(payoffPivotPosEnd16_9, payoffPivotPosEnd4_3);
    payoffPivot->SetLocalPosition(glm::mix(start, end, way));
    payoffPivot->SetLocalScale(std::lerp(AspectBlend(payOffScaleStart16_9, payOffScaleStart4_3),
                                         AspectBlend(payOffScaleEnd16_9, payOffScaleEnd4_3), way));
}

void LevelResultView::ScreenSizeChanged() {
    PlacePayoff(payoffWay);
    FitHighscores();
}

// ---- The celebration

void LevelResultView::ViewDidAppear() {
    shaken = &UIViewManager::Instance().FindTopMostCameraWithViews()->Owner();
    placeOfShaken = shaken->LocalPosition();
    routines.Run(Animate());
}

void LevelResultView::ViewWillDisappear() {
    routines.Terminate();
    if (shaken) shaken->SetLocalPosition(placeOfShaken);
}

// The view stays until the clouds have closed in front of it.
Routine LevelResultView::AnimateOut() { return FiberHelper::Wait(0.5f); }

void LevelResultView::SkipPressed() {
    skipPressed = true;
    skipButton->SetActive(false);
}

Routine LevelResultView::Animate() {
    const int points = session ? session->Points() : 24380;
    const int starCount = session ? session->Level().NumberOfStarsFromPoints(points) : 3;
    appearAnimation->Play();
    while (appearAnimation->IsPlaying()) co_yield NextFrame{};
    skipPressed = false;
    skipButton->SetActive(true);
    co_yield FiberHelper::RunParallel(
        {FiberHelper::RunSerial({FiberHelper::RunParallel({AnimatePoints(points, starCount), AnimateStars(starCount)}),
                                 StartPayoffAnimation()}),
         FinalStep()});
}

Routine LevelResultView::AnimatePoints(int points, int starCount) {
    const auto& timing = LevelVisuals::Instance().levelResultVisuals;
    const float duration = timing.starHitDelay + timing.starAnimationDuration * static_cast<float>(starCount - 1);
    return FiberAnimation::Animate(std::max(duration, 0.0f), [label = scoreLabel, points](float share) {
        label->SetText(L::FormatNumber(static_cast<int>(std::nearbyint(static_cast<float>(points) * share))));
    });
}

Routine LevelResultView::AnimateStars(int starCount) {
    SoundDatabase::Instance().levelResultStar.ResetSequential();
    std::vector<Routine> flights;
    for (int i = 0; i < std::min(starCount, static_cast<int>(stars.size())); ++i) {
        const float delay = LevelVisuals::Instance().levelResultVisuals.starAnimationDuration * static_cast<float>(i);
        flights.push_back(stars[static_cast<std::size_t>(i)].Animate(delay, [this] { StarHit(); }));
    }
    return FiberHelper::RunParallel(std::move(flights));
}

void LevelResultView::StarHit() {
    SoundDatabase::Instance().levelResultStar.PlaySequential();
    if (shaken) routines.Run(FiberAnimation::ShakeLocalPosition(shaken, placeOfShaken, {}, 0.3f, 10, 20, 0));
}

Routine LevelResultView::AnimatedStar::Animate(float delay, Callback starHit) const {
    const AnimatedStar self = *this;
    co_yield FiberHelper::Wait(delay);
    self.star->Owner().SetActive(true);
    if (self.colorPulsator) self.colorPulsator->SetEnabled(false);
    const auto& looks = LevelVisuals::Instance().levelResultVisuals;
    co_yield FiberHelper::RunParallel(
        {FiberHelper::RunDelayed(looks.starHitDelay,
                                 [self, starHit] {
                                     if (self.starGlitter) self.starGlitter->Play();
                                     if (self.confetti) self.confetti->Play();
                                     starHit();
                                 }),
         FiberAnimation::MoveLocalTransform(&self.star->Owner(), self.start->LocalPosition(), self.endPosition,
                                            looks.starMoveCurve, 0),
         FiberAnimation::ScaleTransform(&self.star->Owner(), vec3(0), vec3(1), looks.starScaleCurve, 0),
         FiberAnimation::Animate(0, looks.starColorCurve,
                                 [star = self.star](float share) {
                                     const float tone = 0.5f + share / 2;
                                     star->SetColor({tone, tone, tone, 1});
                                 }),
         FiberAnimation::Animate(0, looks.glowCurve, [glow = self.glow](float alpha) { glow->SetAlpha(alpha); })});
    if (self.colorPulsator) self.colorPulsator->SetEnabled(true);
}

Routine LevelResultView::StartPayoffAnimation() {
    levelResultPayoff->PlayPayoffAnimationSFX();
    if (!payoffSkeleton) co_return;
    const auto main = payoffSkeleton->PlayAnimation(0, "Payoff_Main", false);
    finalStepDelay = main->endTime;
    payoffSkeleton->AddAnimationInQueue(0, "Payoff_Out_Loop", true);
    co_yield NextFrame{};
}

// Shows the buttons when the cat has finished its dance, or when the player taps.
Routine LevelResultView::FinalStep() {
    while (finalStepDelay > 0 && !std::exchange(skipPressed, false)) {
        finalStepDelay -= Time::Delta();
        co_yield NextFrame{};
    }
    finalStepDelay = 0;
    skipButton->SetActive(false);
    for (const auto& object : hideUntilAnimated) object->SetActive(true);
    if (highscorePanel && highscorePanel->Owner().IsActiveSelf())
        highscorePanel->GetInstance<HighscorePanel>()->isWatched = true;
    endUIAnimation->Play();
    if (session) piggyBankCollector->Activate(session->Services());
    co_yield FiberAnimation::Animate(endUIAnimation->Length(), [this](float way) { PlacePayoff(way); });
}
