#include "levelplay/boosters/ShieldVisuals.h"

#include "presentation/EffectPool.h"
#include "presentation/SkeletalComponents.h"
#include "runtime/FiberAnimation.h"

void ShieldVisuals::Describe(Description<ShieldVisuals>& type) {
    type.Extends<LevelComponent>()
        .Field("scaler", &ShieldVisuals::scaler)
        .Field("pieceTarget", &ShieldVisuals::pieceTarget)
        .Field("skeleton", &ShieldVisuals::skeleton)
        .Field("ballQueue", &ShieldVisuals::ballQueue)
        .Field("scaleCurve", &ShieldVisuals::scaleCurve);
}

void ShieldVisuals::LevelBegins() {
    isUp = false;
    scaler->SetActive(false);
    On(session->ShieldActivated, [this] {
        Blink(false);
        if (!std::exchange(isUp, true)) fiber.Start(Appear());
    });
    On(session->ShieldDeactivated, [this] {
        if (std::exchange(isUp, false)) fiber.Start(Disappear());
    });
    On(session->ShieldModified, [this](LevelSession::ShieldModification) { Blink(true); });
    On(ballQueue->MinusPieceMoveFinished, [this] { Caught("BubblePopSmoke"); });
    On(ballQueue->DeathPieceMoveFinished, [this] { Caught("InkSplatter"); });
}

void ShieldVisuals::LevelEnds() { ballQueue->minusPieceTarget = nullptr; }

void ShieldVisuals::Blink(bool isOn) {
    if (auto* pulsator = skeleton->Get<SkeletalColorPulsator>()) pulsator->SetEnabled(isOn);
}

void ShieldVisuals::Caught(const char* effect) {
    if (!scaler->IsActiveSelf()) return;
    skeleton->PlayAnimation(0, "hit", false);
    EffectPool::Instance().SpawnEffect(effect, pieceTarget->Position(), Owner().Layer());
}

Routine ShieldVisuals::Appear() {
    scaler->SetActive(true);
    ballQueue->minusPieceTarget = pieceTarget;
    skeleton->PlayAnimation(0, "animation", false);
    co_yield FiberAnimation::ScaleTransform(scaler, vec3(0.001f), vec3(1), scaleCurve, 0.4f);
}

// Removes the umbrella, but not while something is still flying to it.
Routine ShieldVisuals::Disappear() {
    while (ballQueue->IsAnimatingEffect()) co_yield NextFrame{};
    for (const float side : {-20.0f, 20.0f})
        EffectPool::Instance().SpawnEffect("BubblePopSmoke", skeleton->Owner().Position() + vec3(side, 80, 0),
                                           Owner().Layer());
    co_yield FiberAnimation::ScaleTransform(scaler, vec3(1), vec3(0.001f), scaleCurve, 0.4f);
    scaler->SetActive(false);
    ballQueue->minusPieceTarget = nullptr;
}
