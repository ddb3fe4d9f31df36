#include "levelplay/screen/hud/Announcer.h"

#include <limits>

#include "base/Text.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelVisuals.h"
#include "platform/L.h"
#include "presentation/EffectPool.h"
#include "presentation/SoundDatabase.h"

void Announcer::Describe(Description<Announcer>& type) { type.Extends<LevelComponent>(); }

void Announcer::LevelBegins() {
    On(session->Turn().PieceCleared, [this](TWPiece& piece, int, const HitMark&) {
        if (IsExactly<GoalPiece>(piece) && session->GetGoalPiecesRemaining() == 0)
            Say("AllSafe", L::Get("All cats safe!"));
    });
    On(session->Cannon()->AimingStarted, [this](GameCannon::AimingState&) { HideGoal(); });
}

void Announcer::TellGoal() {
    const std::string goal =
        session->Level().Goal(session->TotalGoalAmount() == 1 ? "free the cat" : "free {0} cats");
    SoundDatabase::Instance().showObjective.Play();
    ribbon = Say("LevelGoal", Text::Fill(L::Get("Level {0}"), {session->Level().DisplayName()}) + " – " + goal);
}

void Announcer::HideGoal() {
    if (ribbon && ribbon->Owner().IsActiveSelf()) EffectPool::Instance().DespawnEffect(*ribbon);
}

// In the highest words that there are.
void Announcer::Praise() const {
    Say("GreatPraise", LevelVisuals::Instance().GetAwesomeText(std::numeric_limits<int>::max()));
}

SpawnedEffect* Announcer::Say(const char* effect, std::string text) const {
    return EffectPool::Instance().SpawnEffect(effect, Owner().Position(), Owner().Layer(), {std::move(text)});
}
