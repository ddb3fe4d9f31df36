#include "levelplay/cannon/GamePowers.h"

#include <algorithm>

#include "levelplay/session/LevelSession.h"

void GamePowers::Power::AddValue(int amount, MatchFlag color, vec3 place) {
    value = std::min(value + amount, MaxValue);
    ValueChanged.Raise(color, place);
}

void GamePowers::Power::Activate() {
    value = 0;
    IsActivated = true;
    Activated.Raise();
}

void GamePowers::Initialize(const LevelSession& session) {
    const int charge = session.AdjustedOverrideChargeAmount();
    for (const MatchFlag color : session.AdjustedEnabledPowerupColors()) {
        if ((*this)[color]) continue;
        auto& power =
            *powers.emplace_back(std::make_unique<Power>(*this, charge >= 1 ? charge : DEFAULT_CHARGE, color));
        power.Activated.SubscribeForever([this, &power] {
            ResetOverrideCombination();
            PowerActivated.Raise(power);
        });
    }
    Reset();
}

GamePowers::Power* GamePowers::operator[](MatchFlag color) const {
    const auto found = std::ranges::find(powers, color, [](const auto& power) { return power->Color; });
    return found == powers.end() ? nullptr : found->get();
}

std::vector<GamePowers::Power*> GamePowers::AvailablePowers() const {
    std::vector<Power*> all;
    for (const auto& power : powers) all.push_back(power.get());
    return all;
}
std::vector<GamePowers::Power*> GamePowers::ActivatedPowers() const {
    auto active = AvailablePowers();
    std::erase_if(active, [](const Power* power) { return !power->IsActivated; });
    return active;
}
bool GamePowers::IsColorActivated(MatchFlag color) const {
    const Power* power = (*this)[color];
    return power && power->IsActivated;
}

void GamePowers::CollectPieceForCharging(const Piece& piece) {
    Power* power = (*this)[piece.GetMatchFlag()];
    if (power && !power->IsCharged()) power->AddValue(1, piece.GetMatchFlag(), piece.Owner().Position());
}
void GamePowers::FillInstantly(const Piece& piece) {
    Power* power = (*this)[piece.GetMatchFlag()];
    if (power && !power->IsCharged()) power->FillInstantly(piece.GetMatchFlag(), piece.Owner().Position());
}

PieceId GamePowers::GetPowerPiece() const { return AnyActive() ? PieceId{"ComboPowerPiece", ""} : PieceId::Empty; }

PowerCombination GamePowers::CurrentCombination() const {
    if (overrideCombination != PowerCombination::None) return overrideCombination;
    PowerCombination combination;
    for (const auto& [color, power] : {std::pair{MatchFlag::Yellow, PowerColor::Yellow},
                                       {MatchFlag::Red, PowerColor::Red},
                                       {MatchFlag::Blue, PowerColor::Blue},
                                       {MatchFlag::Green, PowerColor::Green}}) {
        if (IsColorActivated(color)) combination.EnableColor(power);
    }
    return combination;
}

bool GamePowers::UseThreewayShot() const { return IsColorActivated(MatchFlag::Yellow) && ActivatedPowers().size() < 3; }

void GamePowers::Reset() {
    for (const auto& power : powers) power->IsActivated = false;
    OnReset.Raise();
}
