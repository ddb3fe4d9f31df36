#pragma once

#include "presentation/ButtonArea.h"
#include "presentation/ButtonAreaSystemBuilder.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// A button that was registered, and two places for it: `./play --show Gallery/ButtonAreas`. It is in the one that came
// last.
class ButtonAreaGallery final : public UIView {
public:
    static void Describe(Description<ButtonAreaGallery>& type);

protected:
    void ViewWillAppear() override;

private:
    void SecondPlaceClicked();

    Handle<SceneObject> button, secondPlace;
    Handle<UILabel> taps;
    int tapCount = 0;
    std::shared_ptr<IUIController> controller;
    ButtonAreaSystem system;
};
