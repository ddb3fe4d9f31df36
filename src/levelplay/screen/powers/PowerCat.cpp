#include "levelplay/screen/powers/PowerCat.h"

#include <algorithm>

#include "levelplay/board/PieceDatabase.h"
#include "levelplay/cannon/PowerPieces.h"
#include "levelplay/screen/powers/PowerVisualSettings.h"
#include "presentation/SkeletalAnimationExtensions.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/ZSorter.h"

namespace {

PowerCombination CombinationOf(MatchFlag color) {
    const PowerColor power = color == MatchFlag::Yellow ? PowerColor::Yellow
                             : color == MatchFlag::Red  ? PowerColor::Red
                             : color == MatchFlag::Blue ? PowerColor::Blue
                                                        : PowerColor::Green;
    return PowerCombination::Of({power});
}

}  // namespace

void PowerCat::Describe(Description<PowerCat>& type) {
    type.Extends<Component>()
        .Field("catAnimation", &PowerCat::catAnimation)
        .Field("idleAnim", &PowerCat::idleAnim)
        .Field("happyAnim", &PowerCat::happyAnim)
        .Field("eatingAnim", &PowerCat::eatingAnim)
        .Field("powerUpStartAnim", &PowerCat::powerUpStartAnim)
        .Field("powerUpIdleAnim", &PowerCat::powerUpIdleAnim)
        .Field("powerUpReleaseAnim", &PowerCat::powerUpReleaseAnim)
        .Field("cookiesBowlSlotName", &PowerCat::cookiesBowlSlotName)
        .Field("cookiesBowlImages", &PowerCat::cookiesBowlImages)
        .Field("boredAnims", &PowerCat::boredAnims);
}

void PowerCat::Initialize(MatchFlag newColor) {
    color = newColor;
    catAnimation->SetSkinName(color.Text());
    if (color == MatchFlag::Red) eatingAnim = "EatingPOP";
    bowlUpdate = catAnimation->updated.Subscribe([this] { ShowBowl(); });
    currentState = State::Idle;
    overrideBowlIndex = -1;
    animationFiber.Start(Idle());
}

void PowerCat::SetState(State state) {
    if (state == State::Happy && currentState == State::Happy) return;
    currentState = state;
    if (state == State::Charged) overrideBowlIndex = -1;
    animationFiber.Start(state == State::Idle ? Idle() : state == State::Happy ? BeHappy() : BeCharged());
}

// ---- The bowl

void PowerCat::SetBowlFill(float fill) {
    overrideBowlIndex =
        static_cast<int>(static_cast<float>(std::ssize(cookiesBowlImages) - 1) * std::clamp(fill, 0.0f, 1.0f));
}

void PowerCat::ShowBowl() {
    if (overrideBowlIndex >= 0 && overrideBowlIndex < std::ssize(cookiesBowlImages))
        catAnimation->SetSlotAttachment(cookiesBowlSlotName,
                                        cookiesBowlImages[static_cast<std::size_t>(overrideBowlIndex)]);
}

// ---- What it does

Routine PowerCat::PlayOnce(std::string animation, float endEarlier) {
    const auto entry = catAnimation->PlayAnimation(0, animation, false);
    co_yield FiberHelper::Wait(std::max(0.0f, entry->endTime - endEarlier));
}

Routine PowerCat::Idle() {
    while (true) {
        catAnimation->PlayAnimation(0, idleAnim, true);
        co_yield FiberHelper::Wait(static_cast<float>(GlobalRandom::Range(5, 15)));
        if (!boredAnims.empty()) co_yield PlayOnce(PickRandom(boredAnims), 0.15f);
    }
}
void PowerCat::BegForCookies() {
    if (currentState == State::Idle) animationFiber.Start(Beg());
}
Routine PowerCat::Beg() {
    co_yield PlayOnce("sad", 0.2f);
    SetState(State::Idle);
}
Routine PowerCat::BeHappy() {
    co_yield PlayOnce(happyAnim, 0.2f);
    SetState(State::Idle);
}
Routine PowerCat::BeCharged() {
    co_yield PlayOnce(eatingAnim);
    co_yield PlayOnce(powerUpStartAnim);
    ChargedAnimIsLooping = true;
    catAnimation->PlayAnimation(0, powerUpIdleAnim, true);
}

// Lets the cat make a ball of its power. A cat that was filled with coins and isn't glowing yet eats its cookies first.
Routine PowerCat::AnimatePowerPiece(Handle<SceneObject> target, Callback bubbleSpawned) {
    const bool isCharged = currentState == State::Charged;
    animationFiber.Terminate();
    if (!isCharged) {
        co_yield SkeletalAnimationExtensions::PlayTimeline(catAnimation, eatingAnim, 8.0f / 3, 10.0f / 3, 2.0f / 3);
        co_yield PlayOnce(powerUpStartAnim);
    }
    co_yield PlayOnce(powerUpReleaseAnim, 0.1f);

    const PieceInfo* info = PieceDatabase::Instance().GetPiece({"ComboPowerPiece", ""});
    if (!info || !target) co_return;
    SceneObject& piece = SceneObject::Clone(info->gamePrefab->Owner(), target.Get());
    if (auto* sorter = piece.Get<ZSorter>()) sorter->SetEnabled(false);
    piece.SetLayerOfTree(Owner().Layer());
    piece.SetLocalPosition(vec3(0));
    piece.SetLocalScale(0);
    piece.Need<ComboPowerPiece>().SetPowerCombination(CombinationOf(color));
    if (bubbleSpawned) bubbleSpawned();

    animationFiber.Start(FiberHelper::RunDelayed(0.1f, [this] { SetState(State::Idle); }));
    co_yield FiberAnimation::ScaleTransform(&piece, vec3(0), vec3(1), PowerVisualSettings::Instance().pieceGrowCurve,
                                            0.5f);
    co_yield FiberHelper::Wait(0.2f);
}
