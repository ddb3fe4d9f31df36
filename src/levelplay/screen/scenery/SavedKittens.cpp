#include "levelplay/screen/scenery/SavedKittens.h"

#include <algorithm>

#include "levelplay/board/PieceTypes.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

void SavedKitten::Describe(Description<SavedKitten>& type) {
    type.Extends<LevelComponent>()
        .Field("fallingCurve", &SavedKitten::fallingCurve)
        .Field("fallingDuration", &SavedKitten::fallingDuration)
        .Field("landedScale", &SavedKitten::landedScale)
        .Field("skeleton", &SavedKitten::skeleton)
        .Field("shadow", &SavedKitten::shadow);
}

void SavedKitten::ComeDown(const Piece& goal, vec3 spot) {
    const auto color = goal.GetMatchFlag();
    if (!color.IsEmpty()) skeleton->SetSkinName(color.Text());
    logicFiber.Start(Live(Owner().Parent()->PointToLocal(goal.Owner().Position()), spot));
    logicFiber.Step();
}

Routine SavedKitten::Live(vec3 start, vec3 spot) {
    SceneObject& object = Owner();
    skeleton->PlayAnimation(0, "Dropdown", false);
    if (const auto entry = skeleton->Current(); entry && entry->endTime > 0)
        entry->timeScale = entry->endTime / fallingDuration;
    co_yield FiberAnimation::Animate(fallingDuration, fallingCurve, [=, this, &object](float t) {
        object.SetLocalPosition({FiberAnimation::LerpNoClamp(vec2(start), vec2(spot), t), spot.z});
        object.SetLocalScale(FiberAnimation::LerpNoClamp(1.0f, landedScale, t));
        if (shadow) shadow->SetPosition(object.Parent()->PointToWorld(spot));
    });
    object.SetLocalPosition(spot);
    isLanded = true;
    skeleton->PlayAnimation(0, "Kitten1_IdleGround", true);
    while (session->SessionState() != LevelSessionState::ReadyForAftermath &&
           session->SessionState() != LevelSessionState::Completed)
        co_yield NextFrame{};
    co_yield FiberHelper::Wait(GlobalRandom::Range(0.0f, 0.2f));
    skeleton->PlayAnimation(0, "Celebration", true);
}

void SavedKittens::Describe(Description<SavedKittens>& type) {
    type.Extends<LevelComponent>()
        .Field("kittenTemplate", &SavedKittens::kittenTemplate)
        .Field("landingFixedLocations", &SavedKittens::landingFixedLocations);
}

void SavedKittens::LevelBegins() {
    spots.clear();
    for (const auto& location : landingFixedLocations) spots.push_back(location->LocalPosition());
    Shuffle(spots);
    landingPositionCounter = 0;
    landingPositionOffset = 0;
    On(session->Turn().PieceCleared, [this](TWPiece& piece, int, const HitMark&) {
        if (IsExactly<GoalPiece>(piece)) Free(piece);
    });
}

void SavedKittens::LevelEnds() {
    for (const auto& kitten : std::exchange(kittens, {})) {
        if (kitten) kitten->Owner().Destroy();
    }
}

void SavedKittens::Free(const Piece& goal) {
    if (!kittenTemplate) return;
    SceneObject& object = SceneObject::Clone(*kittenTemplate, &Owner());
    object.SetLayerOfTree(Owner().Layer());
    auto& kitten = object.Need<SavedKitten>();
    kittens.push_back(&kitten);
    Begin(kitten);
    KittenSpawned.Raise(kitten);  // a listener may let her fall more slowly
    kitten.ComeDown(goal, GetNextLandingPosition());
}

// When all places on the shore are taken, the next cats stand a little higher or lower than the first ones.
vec3 SavedKittens::GetNextLandingPosition() {
    if (spots.empty()) return vec3(0);
    if (landingPositionCounter == spots.size()) {
        landingPositionCounter = 0;
        landingPositionOffset = GlobalRandom::Range(-3.0f, 3.0f);
    }
    return spots[landingPositionCounter++] + vec3(0, landingPositionOffset, 0);
}

Routine SavedKittens::WaitForAllLanded() {
    while (!std::ranges::all_of(kittens, [](const auto& kitten) { return !kitten || kitten->IsLanded(); }))
        co_yield NextFrame{};
}
