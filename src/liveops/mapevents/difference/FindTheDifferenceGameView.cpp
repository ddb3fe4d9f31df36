#include "liveops/mapevents/difference/FindTheDifferenceGameView.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "engine/app/Time.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"
#include "ui/SafeArea.h"

using enum FindTheDifferenceGameView::FindTheDifferenceGameResult;

void FindTheDifferenceGameView::Describe(Description<FindTheDifferenceGameView>& type) {
    type.Extends<UIView>()
        .Field("countdownText", &FindTheDifferenceGameView::countdownText)
        .Field("levelProgressText", &FindTheDifferenceGameView::levelProgressText)
        .Field("instructionText", &FindTheDifferenceGameView::instructionText)
        .Field("timeLeft", &FindTheDifferenceGameView::timeLeft);
    type.Field("topPuzzlePivot", &FindTheDifferenceGameView::topPuzzlePivot)
        .Field("bottomPuzzlePivot", &FindTheDifferenceGameView::bottomPuzzlePivot)
        .Field("pictures", &FindTheDifferenceGameView::pictures)
        .Field("room", &FindTheDifferenceGameView::room)
        .Message("Dismiss", &FindTheDifferenceGameView::Dismiss);
}

void FindTheDifferenceGameView::ViewLoad(const ViewParameters&) {
    const auto* input = Parameter<FindTheDifferenceGameViewParams>(0);
    if (!input) return;
    const auto& [metaData, index] = *input;
    const auto& puzzle = metaData->Puzzles.at(index);
    const SceneObject* original = FindTheDifferencePuzzle::FindTemplate(puzzle.PuzzleID);
    if (!original) Fail("there is no puzzle '{}'", puzzle.PuzzleID);
    const auto place = [original](SceneObject& pivot) {
        SceneObject& copy = SceneObject::Clone(*original);
        copy.SetParent(&pivot);
        copy.SetLocalPosition(vec3(0));
        copy.SetLayerOfTree(pivot.Layer());
        return copy.Get<FindTheDifferencePuzzle>();
    };
    topPuzzle = place(*topPuzzlePivot);
    bottomPuzzle = place(*bottomPuzzlePivot);
    topPuzzle->HideDifferences();

    timeLimit = secondsLeft = puzzle.TimeLimitSeconds;
    ShowTime();
    levelProgressText->SetText(
        Text::Fill(L::Get("{0}/{1}"), {std::to_string(index + 1), std::to_string(metaData->Puzzles.size())}));
    instructionText->SetText(
        Text::Fill(L::Get("Tap the {0} differences"), {std::to_string(bottomPuzzle->Items().size())}));
}

// Wide windows show the copies side by side, also where the screen has ended; low ones show them smaller.
void FindTheDifferenceGameView::FitPictures() {
    const vec2 space = room->Size() * GetWindowInScreens();
    const bool isWide = space.x > 1.2f * space.y;
    const vec2 upper = isWide ? vec2(-316, -36) : vec2(0, 270), size = isWide ? vec2(1260, 580) : vec2(620, 1030);
    const auto place = [](const SceneObject& part, vec2 at) {
        part.Parent()->SetLocalPosition(vec3(at, part.Parent()->LocalPosition().z));
    };
    place(*topPuzzlePivot, upper);
    place(*bottomPuzzlePivot, isWide ? vec2(-upper.x, upper.y) : -upper);
    place(instructionText->Owner(), isWide ? vec2(0, 248) : vec2(0, 2));
    pictures->SetSize(size);
    const vec2 fit = space / size;
    pictures->Owner().SetLocalScale(std::min({fit.x, fit.y, isWide ? 1.25f : 1.0f}));
}

// The differences are checked before the clock, so finding the last one at the last moment wins.
void FindTheDifferenceGameView::Update() {
    if (!hasAppeared || !bottomPuzzle || result != InProgress) return;
    if (UpdatePuzzleState()) {
        SoundDatabase::Instance().victoriousMotif.Play();
        return SetResult(WinGame,
                         Text::Fill(L::Get("You found all {0}!"), {std::to_string(bottomPuzzle->Items().size())}));
    }
    float& clock = gracePeriod > 0 ? gracePeriod : secondsLeft;
    clock -= Time::Delta();
    if (secondsLeft < 0) {
        secondsLeft = 0;
        SoundDatabase::Instance().levelFailed.Play();
        SetResult(LoseGame, L::Get("OUT OF TIME!"));
    }
    ShowTime();
}

// Marks differences that were found in one copy as found in the other one. True when all are found.
bool FindTheDifferenceGameView::UpdatePuzzleState() {
    const auto top = topPuzzle->Items(), bottom = bottomPuzzle->Items();
    int found = 0;
    for (std::size_t i = 0; i < bottom.size(); ++i) {
        if (!top[i]->IsFound() && !bottom[i]->IsFound()) continue;
        top[i]->SetFound();
        bottom[i]->SetFound();
        ++found;
    }
    if (std::exchange(foundBefore, found) != found)
        instructionText->SetText(
            Text::Fill(L::Get("{0} of {1} found"), {std::to_string(found), std::to_string(bottom.size())}));
    return found == std::ssize(bottom);
}

void FindTheDifferenceGameView::ShowTime() {
    countdownText->SetText(std::to_string(std::lrint(secondsLeft)));
    timeLeft->SetFillAmount(secondsLeft / timeLimit);
}

void FindTheDifferenceGameView::SetResult(FindTheDifferenceGameResult reached, const std::string& text) {
    result = reached;
    instructionText->SetText(text);
}

void FindTheDifferenceGameView::Dismiss() {
    if (result == InProgress) result = QuitGame;
}

Routine FindTheDifferenceGameView::LetResultSinkIn() const {
    if (result == QuitGame) co_return;
    const HeldInput held;
    co_yield FiberHelper::Wait(1.5f);
}
