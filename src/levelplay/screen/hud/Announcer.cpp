#include "levelplay/screen/hud/Announcer.h"

#include <limits>

#include "base/Text.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelVisuals.h"
#include "platform/L.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberHelper.h"

namespace {

constexpr int manyCats = 3;

}  // namespace

void Announcer::Describe(Description<Announcer>& type) { type.Extends<LevelComponent>(); }

void Announcer::LevelBegins() {
    catsOfThisShot = 0;
    hasSaidAllSafe = false;
    On(session->ShotFired, [this] { catsOfThisShot = 0; });
    On(session->Turn().PieceCleared, [this](TWPiece& piece, int, const HitMark&) {
        if (IsExactly<GoalPiece>(piece)) CatFreed();
    });
}

void Announcer::CatFreed() {
    ++catsOfThisShot;
    countingFiber.Start(CountCats());
    if (session->GetGoalPiecesRemaining() == 0 && !std::exchange(hasSaidAllSafe, true))
        Say("AllSafe", L::Get("All cats safe!"));
}

// Until no more come: what falls pops from the middle outwards.
Routine Announcer::CountCats() {
    co_yield FiberHelper::Wait(0.3f);
    if (catsOfThisShot >= manyCats)
        Say("CatsAtOnce", Text::Fill(L::Get("{0} at once!"), {std::to_string(catsOfThisShot)}));
}

// In the highest words that there are.
void Announcer::Praise() const {
    Say("GreatPraise", LevelVisuals::Instance().GetAwesomeText(std::numeric_limits<int>::max()));
}

void Announcer::Say(const char* effect, std::string text) const {
    EffectPool::Instance().SpawnEffect(effect, Owner().Position(), Owner().Layer(), {std::move(text)});
}
