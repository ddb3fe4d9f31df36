#pragma once

#include "presentation/ViewTutorials.h"
#include "presentation/tutorials/TutorialElements.h"

// Shows one step of a tour after another. A step waits until its view is on top and rests. When that view goes before
// the player has done what the step asks for, the step begins anew as soon as it is back: nobody is left in the dark.
class TutorialStepPlayer {
public:
    explicit TutorialStepPlayer(std::shared_ptr<TutorialIdRegistry<ITutorialDataProvider>> dataProviders)
        : dataProviders(std::move(dataProviders)) {}

    Routine Run(ViewTutorials::TutorialStep step);
    void End();  // it becomes light again
    static bool IsViewNameOnTop(const std::string& viewName);

private:
    static Routine WaitForStepViewToShowOnTop(std::string viewName);
    Routine ShowOver(Handle<UIView> stepView, std::string contentName, EnumeratorResult<bool> isComplete);

    std::shared_ptr<TutorialIdRegistry<ITutorialDataProvider>> dataProviders;
    std::shared_ptr<MaskOverlay> darkness;  // stays from one step to the next
};
