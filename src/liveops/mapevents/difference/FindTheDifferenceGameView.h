#pragma once

#include <memory>

#include "liveops/mapevents/FindTheDifference.h"
#include "liveops/mapevents/difference/Puzzle.h"
#include "ui/UILabel.h"
#include "ui/UISpriteVariants.h"
#include "ui/UIView.h"

// The screen of one puzzle: its picture twice, and a clock.
class FindTheDifferenceGameView final : public UIView {
public:
    enum class FindTheDifferenceGameResult { InProgress, WinGame, LoseGame, QuitGame };
    struct FindTheDifferenceGameViewParams {
        std::shared_ptr<const FindTheDifferenceMetaData> metaData;
        std::size_t currentPuzzleIndex = 0;
    };
    static void Describe(Description<FindTheDifferenceGameView>& type);

    FindTheDifferenceGameResult Result() const { return result; }
    Routine LetResultSinkIn() const;

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override { FitPictures(); }
    void ViewDidAppear() override { hasAppeared = true; }
    void ScreenSizeChanged() override { FitPictures(); }
    void Update() override;

private:
    void Dismiss();
    void FitPictures();
    bool UpdatePuzzleState();  // true when all is found
    void SetResult(FindTheDifferenceGameResult reached, const std::string& text);
    void ShowTime();

    Handle<UILabel> countdownText, levelProgressText, instructionText;
    Handle<UIFilledSprite> timeLeft;
    Handle<SceneObject> topPuzzlePivot, bottomPuzzlePivot;
    Handle<UIElement> pictures, room;  // both copies, and where they have to fit in
    Handle<FindTheDifferencePuzzle> topPuzzle, bottomPuzzle;
    FindTheDifferenceGameResult result = FindTheDifferenceGameResult::InProgress;
    float timeLimit = 60, secondsLeft = 60, gracePeriod = 1;
    int foundBefore = 0;
    bool hasAppeared = false;
};
