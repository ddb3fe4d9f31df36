#pragma once

#include "presentation/TutorialSpeechBubble.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

class LevelSession;

// A sentence in the middle of the screen, which a tap closes: (the session).
class TutorialMessageView final : public UIView {
public:
    static void Describe(Description<TutorialMessageView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;

private:
    Handle<UIInstantiator> frame;
    std::string message;
};
