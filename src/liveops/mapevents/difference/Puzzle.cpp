#include "liveops/mapevents/difference/Puzzle.h"

#include <algorithm>

#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberCtrl.h"
#include "ui/UICamera.h"

namespace {

// A mark that springs up on the picture.
SceneObject& Mark(const char* name, SceneObject& parent, vec2 place, float scale) {
    SceneObject& mark = Resources::Clone(std::string("FindTheDifference/Views/") + name);
    mark.SetParent(&parent);
    mark.SetLayerOfTree(parent.Layer());
    mark.SetLocalPosition({place, -2});
    FiberCtrl::Pool().Run(FiberAnimation::ScaleTransform(
        &mark, vec3(0.3f * scale), vec3(scale), Curve({{0, 0, 0, 6}, {0.6f, 1.2f, 0, 0}, {1, 1, 0, 0}}), 0.25f));
    return mark;
}

}  // namespace

// ---- A difference

void FindTheDifferenceItem::Describe(Description<FindTheDifferenceItem>& type) {
    type.Extends<Component>()
        .Field("radius", &FindTheDifferenceItem::radius)
        .Field("middle", &FindTheDifferenceItem::middle);
}

void FindTheDifferenceItem::SetFound() {
    constexpr float drawnRadius = 46;
    if (!std::exchange(isFound, true)) Mark("Tick", Owner(), middle, radius / drawnRadius);
}

// ---- The picture

void FindTheDifferencePuzzle::Describe(Description<FindTheDifferencePuzzle>& type) {
    type.Extends<Component>()
        .Field("incorrectPenaltyTime", &FindTheDifferencePuzzle::incorrectPenaltyTime)
        .Message("OnPress", &FindTheDifferencePuzzle::OnPress);
}

const SceneObject* FindTheDifferencePuzzle::FindTemplate(const std::string& puzzleId) {
    constexpr std::size_t longest = 100;
    const bool isName = !puzzleId.empty() && puzzleId.size() <= longest && std::ranges::all_of(puzzleId, [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' || c == '_';
    });
    const std::string path = "FindTheDifference/" + puzzleId;
    if (!isName || !Resources::FindFile(path + ".xml")) return nullptr;
    const SceneObject* found = Resources::LoadTemplate(path);
    return found && found->Get<FindTheDifferencePuzzle>() ? found : nullptr;
}

void FindTheDifferencePuzzle::HideDifferences() {
    for (FindTheDifferenceItem* item : Items()) item->Hide();
}

void FindTheDifferencePuzzle::OnPress(bool isPressed) {
    if (const auto point = UICamera::PointerInWorld(); isPressed && point) Press(vec2(Owner().PointToLocal(*point)));
}

void FindTheDifferencePuzzle::Press(vec2 point) {
    if (incorrectCrossTimer > 0) return;
    bool hasHit = false;
    for (FindTheDifferenceItem* item : Items()) {
        if (!item->HitTest(point)) continue;
        hasHit = true;  // tapping the same difference twice is no mistake
        if (item->IsFound()) continue;
        item->SetFound();
        SoundDatabase::Instance().goalAchieved.Play();
    }
    if (hasHit) return;
    incorrectCross = &Mark("Miss", Owner(), point, 1);
    incorrectCrossTimer = incorrectPenaltyTime;
    SoundDatabase::Instance().minusTwo.Play();
}

void FindTheDifferencePuzzle::Update() {
    if (incorrectCrossTimer <= 0) return;
    incorrectCrossTimer -= Time::Delta();
    if (incorrectCrossTimer <= 0 && incorrectCross) incorrectCross->Destroy();
}
