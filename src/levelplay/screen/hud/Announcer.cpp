#include "levelplay/screen/hud/Announcer.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "base/Text.h"
#include "engine/app/Time.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/screen/LevelEffects.h"
#include "levelplay/session/LevelVisuals.h"
#include "platform/L.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberHelper.h"

namespace {

constexpr int manyCats = 3;
constexpr float patience = 2.5f;        // seconds
constexpr float belowLowestBall = 150;  // the points of the shot have room between them
constexpr vec2 roomForWords(250, 60);   // to each side

}  // namespace

void Announcer::Describe(Description<Announcer>& type) {
    type.Extends<LevelComponent>().Field("panningRoot", &Announcer::panningRoot);
}

void Announcer::LevelBegins() {
    lines.clear();
    othersSpeakUntil = 0;
    isSpeaking = hasSaidAllSafe = false;
    catsOfThisShot = 0;
    On(session->ShotFired, [this] { catsOfThisShot = 0; });
    On(session->Turn().PieceCleared, [this](TWPiece& piece, int, const HitMark&) {
        if (IsExactly<GoalPiece>(piece)) CatFreed();
    });
}

void Announcer::Update() {
    LevelComponent::Update();
    // The next shot may bring the board down to where the words stand. Then they end early.
    if (isSpeaking && speaker && !hasSaidAllSafe && !IsFree(speaker->Owner().Position())) Hush();
    SayNext();
}

// ---- One at a time

bool Announcer::IsSpeaking() const { return isSpeaking || Time::Now() < othersSpeakUntil; }

bool Announcer::LetSpeak(float seconds) {
    const bool isCounting = !countingFiber.IsTerminated() && catsOfThisShot >= manyCats;
    if (IsSpeaking() || !lines.empty() || isCounting) return false;
    othersSpeakUntil = Time::Now() + seconds;
    return true;
}

void Announcer::Say(std::string effect, EffectParameters words) {
    if (hasSaidAllSafe) return;  // there is nothing to add
    lines.push_back({std::move(effect), std::move(words), Time::Now()});
    SayNext();
}

void Announcer::SayNext() {
    while (!lines.empty() && !IsSpeaking()) {
        const bool isTooLate = Time::Now() > lines.front().since + patience;
        const vec3 place = BelowBalls();
        if (!isTooLate && !IsFree(place)) return;
        const Line line = std::move(lines.front());
        lines.pop_front();
        if (!isTooLate) Speak(line, place);
    }
}

void Announcer::Speak(const Line& line, vec3 place) {
    speaker = EffectPool::Instance().SpawnEffect(line.effect, place, Owner().Layer(), line.words);
    isSpeaking = speaker != nullptr;
    if (!isSpeaking) return;
    speaker->onFinished = [self = Handle<Announcer>(this)] {
        if (self) self->isSpeaking = false;
    };
}

void Announcer::Hush() {
    if (!std::exchange(isSpeaking, false)) return;
    if (speaker) speaker->onFinished = nullptr;  // another announcement may have begun when this one ends
    if (auto* announcement = dynamic_cast<AnnouncementEffect*>(speaker.Get()))
        announcement->Leave();
    else if (speaker)
        speaker->Terminate();
}

// ---- What it says itself

// The place for words, below the lowest ball as the board will hang after the shot. While the board shows its upper
// rows for a moment, this place doesn't change.
vec3 Announcer::BelowBalls() const {
    const vec3 usual = Owner().Position();
    const GameBoard& board = session->Turn().Board();
    const Piece* lowest = board.GetLowestPiece();
    if (!lowest) return usual;
    const float way = std::min(0.0f, board.CalculateScrollPosition().y - board.Root().LocalPosition().y),
                look = panningRoot->LocalPosition().y,
                height = lowest->Owner().Position().y - look + way - belowLowestBall;
    return {usual.x, std::min(usual.y, height), usual.z};
}

bool Announcer::IsFree(vec3 place) const {
    return session->Turn().Board().IsFree(vec2(place) - roomForWords, vec2(place) + roomForWords);
}

void Announcer::CatFreed() {
    ++catsOfThisShot;
    std::erase_if(lines, [](const Line& line) { return line.effect == "CatsAtOnce"; });  // they are more by now
    if (session->GetGoalPiecesRemaining() > 0) return countingFiber.Start(CountCats());
    if (hasSaidAllSafe) return;
    countingFiber.Terminate();
    lines.clear();
    Hush();
    Speak({"AllSafe", {L::Get("All cats safe!")}, 0}, Owner().Position());
    hasSaidAllSafe = true;
}

// Waits until no more cats come, since falling pieces pop one after another, and tells how many there were.
Routine Announcer::CountCats() {
    co_yield FiberHelper::Wait(0.5f);
    if (catsOfThisShot >= manyCats)
        Say("CatsAtOnce", {Text::Fill(L::Get("{0} at once!"), {std::to_string(catsOfThisShot)})});
}

// Praises the player in the strongest words that there are.
void Announcer::Praise() {
    Say("GreatPraise", {LevelVisuals::Instance().GetAwesomeText(std::numeric_limits<int>::max())});
}
