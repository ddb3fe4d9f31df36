#pragma once

#include <vector>

#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// A level of the run: won, lost, or still to come.
class OneLifeChallengeLevelResultDot final : public Component {
public:
    static void Describe(Description<OneLifeChallengeLevelResultDot>& type);
    void Show(int number, bool isCompleted);
    Routine AnimateMark(bool isCompleted);  // drops the mark onto the dot
    void ShowMark() { checkMark->SetActive(true); }

private:
    Handle<SceneObject> completedRoot, uncompletedRoot, checkMark, failMark;
    Handle<UILabel> levelNumber;
};

// Shows how far the run has come with the last level, or that it has ended.
class OneLifeChallengeLevelResultView final : public UIView {
public:
    struct Input {
        int level, levelCount;  // the one that was played, from 0 on
        bool isCompleted;
    };
    static void Describe(Description<OneLifeChallengeLevelResultView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override;
    void ViewWillDisappear() override;

private:
    Handle<UIInstantiator> dialog;
    Handle<SceneObject> completedPivot, failedPivot, progress, dotTemplate;
    std::vector<Handle<OneLifeChallengeLevelResultDot>> dots;
    Input input{0, 8, true};
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
