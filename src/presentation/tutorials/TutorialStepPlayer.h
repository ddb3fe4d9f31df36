#pragma once

#include "presentation/ViewTutorials.h"
#include "presentation/tutorials/TutorialElements.h"

// Shows one step of a tour after another over the view on top. When that view goes before the player has done what the
// step asks for, the step ends without being complete: nobody is left in the dark.
class TutorialStepPlayer {
public:
    explicit TutorialStepPlayer(std::shared_ptr<TutorialIdRegistry<ITutorialDataProvider>> dataProviders)
        : dataProviders(std::move(dataProviders)) {}

    Routine Run(ViewTutorials::TutorialStep step, EnumeratorResult<bool> isComplete);
    void End();  // it becomes light again
    static bool IsViewNameOnTop(const std::string& viewName);

private:
    static Routine WaitUntilViewsRest();
    Routine ShowOver(Handle<UIView> stepView, std::string contentName, EnumeratorResult<bool> isComplete);

    std::shared_ptr<TutorialIdRegistry<ITutorialDataProvider>> dataProviders;
    std::shared_ptr<MaskOverlay> darkness;  // stays from one step to the next
};
