#include "levelplay/screen/powers/PowerArea.h"

#include "boot/GameEventManager.h"
#include "engine/app/Time.h"
#include "levelplay/cannon/PowerPieces.h"
#include "levelplay/screen/powers/PowerVisualSettings.h"
#include "levelplay/session/LevelEvents.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/ZSorter.h"

void PowerArea::Describe(Description<PowerArea>& type) {
    type.Extends<LevelComponent>()
        .Field("gameCannon", &PowerArea::gameCannon)
        .Field("chargeLocation", &PowerArea::chargeLocation)
        .Field("cannonOperatorLocation", &PowerArea::cannonOperatorLocation)
        .Field("chargeEffects", &PowerArea::chargeEffects)
        .Field("piecePivot", &PowerArea::piecePivot)
        .Field("vignette", &PowerArea::vignette)
        .Field("powerInstructionPlank", &PowerArea::powerInstructionPlank)
        .Field("slots", &PowerArea::slots);
}

void PowerArea::LevelBegins() {
    for (const auto& slot : slots) {
        auto* cat = slot->GetInstance<PowerSlot>();  // null when its template is damaged
        const bool isInLevel = cat && session->Powers()[cat->Color()];
        slot->Owner().SetActive(isInLevel);
        if (isInLevel) Begin(*cat);
    }
    if (plankOnScreen == vec3(0)) plankOnScreen = powerInstructionPlank->Owner().LocalPosition();
    powerInstructionPlank->Owner().SetLocalPosition(plankOnScreen - vec3(0, powerInstructionPlank->Size().y, 0));
    vignette->Owner().SetActive(false);
    isArmed = false;

    On(session->Powers().PowerActivated, [this](GamePowers::Power& power) { PowerActivated(power); });
    On(session->Powers().OnReset, [this] { ClearSpecialPiece(); });
    On(session->Powers().OnAwardPointsForFull, [this] { AwardPointsForFullCats(); });
    // When the player aims, the rest of the show is skipped, so that the ball is in the cannon.
    On(gameCannon->AimingStarted, [this](GameCannon::AimingState&) {
        FinishAnimation();
        powerInstructionPlank->Owner().SetActive(false);  // it would hide the way of the ball
    });
    On(gameCannon->AimingEnded,
       [this](GameCannon::AimingState&) { powerInstructionPlank->Owner().SetActive(isArmed); });
    // Only shots that were allowed raise this event.
    On(session->ShotFired, [this] {
        if (isArmed) OnShoot();
    });
    if (chargeEffects) chargeEffects->Stop();
}

std::vector<PowerSlot*> PowerArea::GetEnabledPowers() const {
    std::vector<PowerSlot*> enabled;
    for (const auto& slot : slots) {
        if (slot->Owner().IsActiveSelf()) enabled.push_back(slot->GetInstance<PowerSlot>());
    }
    return enabled;
}
std::vector<PowerSlot*> PowerArea::GetChargedPowers() const {
    auto charged = GetEnabledPowers();
    std::erase_if(charged, [](const PowerSlot* slot) { return !slot->Power()->IsCharged(); });
    return charged;
}
PowerSlot* PowerArea::GetPowerSlotFromPower(const GamePowers::Power& power) const {
    const auto enabled = GetEnabledPowers();
    const auto found = std::ranges::find(enabled, &power, &PowerSlot::Power);
    return found == enabled.end() ? nullptr : *found;
}

// ---- A cat is let loose

// Skips the rest of the show. It can't end while no time passes, so nothing is skipped then.
void PowerArea::FinishAnimation() {
    if (Time::Delta() > 0) animationFiber.StepUntilTerminated();
}

void PowerArea::PowerActivated(GamePowers::Power& power) {
    FinishAnimation();
    for (PowerSlot* slot : GetEnabledPowers()) {
        if (!slot->Power()->IsActivated) slot->PowerStarted();
    }
    isArmed = true;
    powerInstructionPlank->Owner().SetActive(true);
    animationFiber.Start(AnimatePowerActivated(&power));
}

Routine PowerArea::AnimatePowerActivated(GamePowers::Power* power) {
    const PieceId pieceToShoot = session->Powers().GetPowerPiece();
    const PowerCombination combination = session->Powers().CurrentCombination();
    PowerSlot* slot = GetPowerSlotFromPower(*power);
    if (!slot) co_return;
    // The ball forms above the cat.
    piecePivot->SetPosition(slot->Owner().Position() + vec3(0, 85, -4));
    piecePivot->SetLocalScale(session->Turn().Board().Root().LocalScale().x);
    Handle<SceneObject> forming = &SceneObject::Create("FormingPiece", piecePivot.Get());
    co_yield OnExit{[this, forming] {
        if (forming) forming->Destroy();
        if (chargeEffects) chargeEffects->Stop();
    }};

    const auto charge = [this] {
        if (chargeEffects) chargeEffects->Play();
    };
    std::vector<Routine> show{
        FiberAnimation::ScaleTransform(forming, vec3(0), vec3(1), PowerVisualSettings::Instance().pieceGrowCurve, 0),
        slot->catSkeleton->AnimatePowerPiece(forming, charge), MovePlank(CanAddCat())};
    if (!vignette->Owner().IsActiveSelf()) show.push_back(FadeVignette(true));
    co_yield FiberHelper::RunParallel(std::move(show));
    if (chargeEffects) chargeEffects->Stop();
    co_yield MoveToOperator(forming);

    ClearSpecialPiece();
    specialPiece = CreatePieceObject(pieceToShoot);
    if (!specialPiece) co_return;
    specialPiece->SetParent(cannonOperatorLocation.Get());
    specialPiece->SetLocalPosition({0, 0, -4});
    auto& piece = specialPiece->Need<TWPiece>();
    if (auto* combo = dynamic_cast<ComboPowerPiece*>(&piece))
        combo->SetPowerCombination(combination);
    else
        piece.Initialize(*session);
}

Routine PowerArea::MoveToOperator(Handle<SceneObject> piece) const {
    const vec3 start = piece->Position();
    piece->SetParent(cannonOperatorLocation.Get(), SceneObject::Keep::World);
    co_yield FiberAnimation::Animate(0, PowerVisualSettings::Instance().pieceMoveCurve, [this, piece, start](float t) {
        const vec3 end = cannonOperatorLocation->Position();
        piece->SetPosition({FiberAnimation::LerpNoClamp(vec2(start), vec2(end), t), t < 0.5f ? start.z : end.z - 4});
    });
}

SceneObject* PowerArea::CreatePieceObject(const PieceId& id) const {
    const PieceInfo* info = PieceDatabase::Instance().GetPiece(id);
    if (!info || !info->gamePrefab) return nullptr;
    SceneObject& piece = SceneObject::Clone(info->gamePrefab->Owner(), piecePivot.Get());
    if (auto* sorter = piece.Get<ZSorter>()) sorter->SetEnabled(false);
    piece.SetLayerOfTree(Owner().Layer());
    piece.SetLocalPosition(vec3(0));
    piece.SetLocalScale(1);
    return &piece;
}

// ---- What surrounds it

Routine PowerArea::FadeVignette(bool isIn) {
    const float from = isIn ? 0 : VIGNETTE_ALPHA_IN_AMOUNT, to = isIn ? VIGNETTE_ALPHA_IN_AMOUNT : 0;
    vignette->Owner().SetActive(true);
    co_yield FiberAnimation::Animate(
        isIn ? 1.5f : 1, [this, from, to](float t) { vignette->SetAlpha(FiberAnimation::LerpNoClamp(from, to, t)); });
    vignette->Owner().SetActive(isIn);
}

// Whether another cat could join the shot, which is what the plank tells. During a lesson about cats it says nothing.
bool PowerArea::CanAddCat() const {
    using enum TutorialStep::DismissType;
    return !session->Tutorial().Teaches({UsePower, WaitForFreePowerClaimed}) &&
           std::ranges::any_of(GetChargedPowers(), [](const PowerSlot* slot) { return !slot->Power()->IsActivated; });
}

Routine PowerArea::MovePlank(bool isIn) {
    SceneObject& plank = powerInstructionPlank->Owner();
    const vec3 hidden = plankOnScreen - vec3(0, powerInstructionPlank->Size().y, 0);
    co_yield FiberAnimation::MoveLocalTransform(&plank, plank.LocalPosition(), isIn ? plankOnScreen : hidden, Curve(),
                                                isIn ? 0.3f : 0.2f);
}

// ---- The shot

void PowerArea::OnShoot() {
    isArmed = false;
    FinishAnimation();
    if (const auto& events = session->Services().gameEvents) events->Emit(GameEventType::PowerComboUsed, *session, 1);
    LogEvent(session->Services(), PowerComboEvent(*session));
    ClearSpecialPiece();
    session->Stats().ClearPowerComboStats();
    if (vignette->Owner().IsActiveSelf())
        animationFiber.Start(FiberHelper::RunParallel({MovePlank(false), FadeVignette(false)}));
    for (PowerSlot* slot : GetEnabledPowers()) slot->PowerEnded();
}

void PowerArea::ClearSpecialPiece() {
    if (specialPiece) specialPiece->Destroy();
    specialPiece = nullptr;
}

void PowerArea::AwardPointsForFullCats() {
    for (const PowerSlot* slot : GetChargedPowers()) {
        const vec3 place = slot->Owner().Position();
        if (SpawnedEffect* effect = EffectPool::Instance().SpawnEffect(
                "DriftingPoints", place, Owner().Layer(),
                {std::to_string(Points::POINTS_FOR_UNUSED_POWER_CAT), slot->Color()})) {
            effect->Owner().SetPosition(place - vec3(0, 0, 6));
        }
    }
}
