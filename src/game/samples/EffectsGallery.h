#pragma once

#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// All effects one after the other: `./play --show Gallery/Effects`. Once the arrows were used, the chosen one is played
// again and again.
class EffectsGallery final : public UIView {
public:
    static void Describe(Description<EffectsGallery>& type);

protected:
    void ViewDidAppear() override;
    void ViewWillDisappear() override { show->Terminate(); }
    void Destroyed() override { show->Terminate(); }
    void Update() override;

private:
    void Next() { Choose(1); }
    void Previous() { Choose(-1); }
    void Choose(int steps);
    Routine Show();
    void Play(const std::string& name);

    Handle<UILabel> title;
    Handle<SceneObject> stage, target, guide;  // where effects begin, fly to, and what trails follow
    std::vector<std::string> names;
    std::size_t current = 0;
    bool wasChosen = false;
    std::shared_ptr<Fiber> show = std::make_shared<Fiber>();
};
