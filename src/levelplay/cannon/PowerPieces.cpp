#include "levelplay/cannon/PowerPieces.h"

#include "levelplay/cannon/PowerCombinationLogic.h"
#include "levelplay/session/LevelSession.h"

void PowerPieceBase::SpawnedByBoard(Board&) {
    hasTriggered = false;
    ShowCombination();
}
void PowerPieceBase::ShowCombination() const {
    if (auto* look = Owner().GetInTree<ComboPowerLook>(true)) look->Show(Combination());
}

void PowerPieceBase::Hit(IHitResolver& resolver) {
    const HitCause cause = resolver.Hit().cause;
    if (cause != HitCause::DirectHit && cause != HitCause::Power && cause != HitCause::PlacedByShot) return;
    resolver.MarkForRemoval();
    if (!std::exchange(hasTriggered, true)) PowerCombinationLogic::DoPower(Combination(), GetTile(), resolver);
}

void ComboPowerPiece::Initialize(LevelSession& session) { SetPowerCombination(session.Powers().CurrentCombination()); }

void ComboPowerPiece::SetPowerCombination(PowerCombination combination) {
    currentCombination = combination;
    ShowCombination();
}

void ComboPowerPiece::OnLaunch() {
    if (!currentCombination.IsColorEnabled(PowerColor::Yellow) || currentCombination == PowerCombination::All) return;
    if (auto* look = Owner().GetInTree<ComboPowerLook>(true)) look->ShowBee();
}

// ---- Its look

void ComboPowerLook::Describe(Description<ComboPowerLook>& type) {
    type.Extends<Component>()
        .Field("yellowPivot", &ComboPowerLook::yellowPivot)
        .Field("redPivot", &ComboPowerLook::redPivot)
        .Field("bluePivot", &ComboPowerLook::bluePivot)
        .Field("greenPivot", &ComboPowerLook::greenPivot)
        .Field("finalPowerPivot", &ComboPowerLook::finalPowerPivot)
        .Field("bee", &ComboPowerLook::bee);
}

void ComboPowerLook::Show(PowerCombination combination) {
    const bool isFinal = combination == PowerCombination::All;
    finalPowerPivot->SetActive(isFinal);
    yellowPivot->SetActive(!isFinal && combination.IsColorEnabled(PowerColor::Yellow));
    redPivot->SetActive(!isFinal && combination.IsColorEnabled(PowerColor::Red));
    bluePivot->SetActive(!isFinal && combination.IsColorEnabled(PowerColor::Blue));
    greenPivot->SetActive(!isFinal && combination.IsColorEnabled(PowerColor::Green));
    bee->SetActive(false);
}
void ComboPowerLook::ShowBee() { bee->SetActive(true); }
