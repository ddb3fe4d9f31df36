#include "levelplay/screen/powers/PowerSlot.h"

#include <cmath>
#include <numbers>

#include "engine/assets/Resources.h"
#include "levelplay/boosters/BoosterLogic.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/LevelVisuals.h"
#include "platform/L.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/UIButton.h"
#include "ui/UISetup.h"
#include "ui/UISprite.h"

void PowerSlot::Describe(Description<PowerSlot>& type) {
    type.Extends<LevelComponent>()
        .Property("Color", &PowerSlot::matchFlag)
        .Field("catSkeleton", &PowerSlot::catSkeleton)
        .Field("port", &PowerSlot::port)
        .Field("fill", &PowerSlot::fill)
        .Field("sign", &PowerSlot::sign)
        .Field("cookieBounce", &PowerSlot::cookieBounce)
        .Field("activateButton", &PowerSlot::activateButton)
        .Field("cookieCollectTarget", &PowerSlot::cookieCollectTarget)
        .Field("shimmer", &PowerSlot::shimmer);
}

void PowerSlot::LevelBegins() {
    power = session->Powers()[matchFlag];
    isBuying = gotCookiesThisTurn = false;
    if (shimmer) shimmer->SetActive(false);
    catSkeleton->Initialize(matchFlag);
    if (port) port->SetSpriteName("port" + matchFlag.Text());
    if (fill) fill->SetSpriteName("gauge" + matchFlag.Text());
    if (sign) sign->SetSpriteName("power" + matchFlag.Text());
    On(Get<UIButton>()->clicked, [this](UIButton&) { ChargerClicked(); });
    On(session->NextMovePrepared, [this] {
        SoundDatabase::Instance().cookieToPowercat.ResetSequential();
        gotCookiesThisTurn = false;
    });
    On(power->ValueChanged, [this](MatchFlag, vec3 place) {
        if (currentState == State::Filling || currentState == State::DrawAttention)
            effects.Run(AnimateCollectedCookie(place, power->Progress()));
    });
    On(session->StateChanged, [this](LevelSession& changed) {
        if (changed.SessionState() == LevelSessionState::ReadyForAftermath) ChangeState(State::Aftermath);
    });
    currentState = State::Default;
    ChangeState(power->IsCharged() ? State::Charged : State::Filling);
}

void PowerSlot::Update() {
    LevelComponent::Update();
    effects.Step();
}

// ---- How it looks

void PowerSlot::ChangeState(State next) {
    if (next == currentState) return;
    const bool isCharged = next == State::Charged || next == State::DrawAttentionCharged;
    ShowButton(next == State::Charged ? "Use" : next == State::DrawAttentionCharged ? "Combine" : nullptr);
    SetChargedEffects(isCharged || next == State::DrawAttention);
    if (next == State::Filling) UpdateProgress(power->Progress());
    if (next != State::Active) {
        const auto cat = isCharged                  ? PowerCat::State::Charged
                         : next == State::Aftermath ? PowerCat::State::Happy
                                                    : PowerCat::State::Idle;
        if (catSkeleton->CurrentState() != cat) catSkeleton->SetState(cat);
    }
    currentState = next;
}

void PowerSlot::ShowButton(const char* text) {
    if (!activateButton) return;
    activateButton->SetActive(text != nullptr);
    if (auto* label = text ? activateButton->GetInTree<UILabel>(true) : nullptr) label->SetText(L::Get(text));
}

void PowerSlot::SetChargedEffects(bool areOn) {
    if (!shimmer || shimmer->IsActiveSelf() == areOn) return;
    if (areOn) return effects.Run(ScaleShimmer());
    effects.Terminate();
    shimmer->SetActive(false);
}

Routine PowerSlot::ScaleShimmer() {
    shimmer->SetActive(true);
    co_yield FiberAnimation::ScaleTransform(shimmer, vec3(0), vec3(1), LevelVisuals::Instance().powerCatShimmerScale,
                                            0);
}

void PowerSlot::UpdateProgress(float progress) {
    if (fill) fill->SetFillAmount(progress);
    catSkeleton->SetBowlFill(progress);
}

// ---- Cookies

Routine PowerSlot::AnimateCollectedCookie(vec3 start, float progress) {
    const auto& visuals = LevelVisuals::Instance();
    if (visuals.collectTemplate) {
        Handle<SceneObject> cookie = &SceneObject::Clone(*visuals.collectTemplate, &Owner());
        co_yield OnExit{[cookie] {
            if (cookie) cookie->Destroy();
        }};
        cookie->SetLayerOfTree(Owner().Layer());
        if (auto* sprite = cookie->GetInTree<UISprite>())
            sprite->SetSpriteName(visuals.GetCollectSpriteForColor(matchFlag));
        const vec3 end = cookieCollectTarget->Position();
        CookieMovementPositions way{start, {vec2(start), end.z}, end};
        CustomMovementPositions.Raise(way);
        co_yield FiberHelper::RunParallel(
            {FiberAnimation::ScaleTransform(cookie, vec3(0), vec3(1), visuals.collectScaleCurve, 0),
             FiberAnimation::MoveTransform(cookie, way.startPos, way.endPos, visuals.collectCurve, 0)});
        cookie->SetActive(false);
    }
    SoundDatabase::Instance().cookieToPowercat.PlaySequential();
    UpdateProgress(progress);
    effects.Run(BouncePort());
    co_yield CookieArrived(progress);
}

Routine PowerSlot::BouncePort() {
    if (!port) co_return;
    co_yield OnExit{[this] { port->Owner().SetLocalScale(1); }};
    co_yield FiberAnimation::Animate(0, cookieBounce, [this](float scale) { port->Owner().SetLocalScale(scale); });
}

Routine PowerSlot::CookieArrived(float progress) {
    if (progress >= 1 && session->GetGoalPiecesRemaining() > 0) {
        ChangeState(currentState == State::DrawAttention ? State::DrawAttentionCharged : State::Charged);
        co_yield AnnounceReady();
        co_return;
    }
    if (!std::exchange(gotCookiesThisTurn, true)) Sounds().thanksForCookie.Play();
    catSkeleton->SetState(PowerCat::State::Happy);
}

// Announces that the cat is full. Several cats take turns.
Routine PowerSlot::AnnounceReady() {
    if (session->Tutorial().Step() && !session->Tutorial().Teaches({TutorialStep::DismissType::UseBooster})) {
        Sounds().ready.Play();  // a lesson is speaking, so there is only a sound
        co_return;
    }
    const Handle<Announcer> announcer = session->Screen ? session->Screen->announcer : Handle<Announcer>();
    while (announcer && !announcer->LetSpeak(0)) co_yield NextFrame{};
    if (currentState != State::Charged && currentState != State::DrawAttentionCharged) co_return;
    if (announcer)
        announcer->Say("CatPowerReadyEffect", {L::Get(LevelVisuals::Instance().powercatReady), matchFlag, shimmer});
    SetChargedEffects(true);
    co_yield FiberHelper::Wait(1.5f);
    Sounds().ready.Play();
}

// ---- Taps

void PowerSlot::ChargerClicked() {
    if (!power || !power->IsChargingEnabled() || power->IsActivated || isBuying) return;
    if (session->IsTurnResolving || session->IsDeathTriggered() ||
        session->SessionState() != LevelSessionState::Playing)
        return;
    if (!power->IsCharged()) return Run(session->Services().offerPowerRefill ? BuyRefill() : ShowHunger());
    session->Stats().GetPowercomboStats().SetColorByMatchflag(matchFlag, 100);
    effects.Terminate();
    power->Activate();
    BecomeActive();
}

void PowerSlot::BecomeActive() {
    if (shimmer) shimmer->SetActive(false);
    Sounds().activated.Play();
    SoundDatabase::Instance().powerActivation.Play();
    ChangeState(State::Active);
}

// Used where nothing is for sale: the cat begs for cookies, and shows how many it has.
Routine PowerSlot::ShowHunger() {
    isBuying = true;
    co_yield OnExit{[this] {
        isBuying = false;
        if (fill) fill->Owner().SetLocalScale(1);
    }};
    catSkeleton->BegForCookies();
    for (SoundDefinition& sound : SoundDatabase::Instance().catSadPerColor) {
        if (SoundDatabase::GetSoundName(sound).ends_with(matchFlag.Text())) sound.Play();
    }
    co_yield FiberAnimation::Animate(0.5f, [this](float t) {
        if (fill) fill->Owner().SetLocalScale(1 + 0.1f * std::sin(std::numbers::pi_v<float> * 3 * t) * (1 - t));
    });
}

// Offers to fill the cat. Once the player has paid, she is let loose, even if the show can't run. During a lesson about
// cats it is free, and during other lessons it isn't offered.
Routine PowerSlot::BuyRefill() {
    UISetup::Get().soundButtonNormal.Play();
    const auto& offer = session->Services().offerPowerRefill;
    const bool isFree = session->Tutorial().Teaches(
        {TutorialStep::DismissType::UsePower, TutorialStep::DismissType::WaitForFreePowerClaimed});
    if (session->Tutorial().CurrentStep() && !isFree) co_return;
    isBuying = true;
    co_yield OnExit{[this] { isBuying = false; }};
    EnumeratorResult<bool> wasBought;
    co_yield offer("ShopItemFill" + matchFlag.Text(), isFree, wasBought);
    if (!wasBought) co_return;
    session->Stats().GetPowercomboStats().SetColorByMatchflag(matchFlag, static_cast<int>(power->Progress() * 100));
    session->PurchasedPower = power;
    const std::string& refill = LevelVisuals::Instance().catPowerPurchaseBoosterLogic;
    if (!refill.empty())
        co_yield BoosterLogic::ResolveBooster(Resources::LoadTemplate(refill), Owner().GetAbove<GameView>());
    if (std::exchange(session->PurchasedPower, nullptr)) power->Activate();
    effects.Terminate();
    BecomeActive();
}

// ---- Other cats

void PowerSlot::PowerStarted() {
    ChangeState(power->IsActivated   ? State::Active
                : power->IsCharged() ? State::DrawAttentionCharged
                                     : State::DrawAttention);
}

void PowerSlot::PowerEnded() {
    if (currentState == State::Active) Sounds().resolve.Play();
    ChangeState(power->IsCharged() ? State::Charged : State::Filling);
}
