#pragma once

#include <vector>

#include "base/Curve.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

struct UIEvent;

// What the player sees when a level is over: stars and points, or why it was lost, and the way on. It closes with 1 for
// the button, and with 0 for the cross. Shown with: the title, the text, the stars (-1 for a lost level), the caption
// of the button, the colours of the cats that weren't freed.
class LevelEndView final : public UIView {
public:
    static void Describe(Description<LevelEndView>& type);

    Handle<UILabel> title, text;
    Handle<UIInstantiator> button;
    std::vector<Handle<UISprite>> stars;
    Handle<SceneObject> starsParent, sadParent;
    Handle<UISprite> missingCat;  // copied for each; itself never seen
    Curve starPopCurve;

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override;
    void ViewWillDisappear() override { fiber->Terminate(); }

private:
    void ButtonClicked(UIEvent&) { Close(1); }
    void CrossClicked(UIEvent&) { Close(0); }
    int StarCount() const;
    void ShowMissingCats();
    Routine ShowStars(int count);

    std::vector<Handle<SceneObject>> missingCats;

    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};
