#include "levels/PieceId.h"

#include <algorithm>

PieceId PieceId::FromString(std::string_view text) {
    if (text.empty()) return Empty;
    const auto colon = std::min(text.find(':'), text.size());
    const std::string_view rest = text.substr(std::min(colon + 1, text.size()));
    return {text.substr(0, colon), MatchFlag(rest.substr(0, rest.find(':')))};
}

std::string PieceId::ToString() const {
    if (IsEmpty()) return {};
    return matchFlag.IsEmpty() ? typeName.Text() : typeName.Text() + ":" + matchFlag.Text();
}

const std::vector<PieceKind>& PieceKinds() {
    static const std::vector<PieceKind> kinds{
        {"NormalPiece", true, 0},
        {"GoalPiece", true, 0},
        {"PlusPiece", true, 0},
        {"MinusPiece", true, 0},
        {"BonusPiece", true, 0},
        {"MorphPiece", true, 0},
        {"FillPowerPiece", true, 0},
        {"FrozenPiece", false, 0},
        {"CloudPiece", false, 0},
        {"DeathPiece", false, 0},
        {"MetalPiece", false, 0},
        {"SpikePiece", false, 0},
        {"BumperPiece", false, 0},
        {"RainbowPiece", false, 0},
        {"FirePiece", false, 0},
        {"ComboPowerPiece", false, 0},
        {"PowerPieceHorizontal", false, 0},
        {"PowerPieceVertical", false, 0},
        {"PowerPieceTriple", false, 0},
        {"ShieldBoosterPiece", true, 0},
        {"SuperaimBoosterPiece", true, 0},
        {"SuperqueueBoosterPiece", true, 0},
        {"LockPiece", false, 1},
        {"ChainPiece", false, 1},
        {"InkPiece", false, 2},
        {"SquidPiece", false, 3},
    };
    return kinds;
}

const PieceKind* FindPieceKind(Name name) {
    const auto& kinds = PieceKinds();
    const auto found = std::ranges::find(kinds, name, &PieceKind::name);
    return found == kinds.end() ? nullptr : &*found;
}
