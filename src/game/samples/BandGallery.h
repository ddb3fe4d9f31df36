#pragma once

#include "engine/audio/FFT.h"
#include "presentation/SingingBand.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// The band sings at night on the pier: `./play --show Gallery/Band`. The lights on the water show what it sounds like.
class BandGallery final : public UIView {
public:
    static void Describe(Description<BandGallery>& type);

protected:
    void ViewDidAppear() override { OthersClicked(); }
    void ViewWillDisappear() override { show->Terminate(); }
    void Destroyed() override { show->Terminate(); }
    void Update() override;

private:
    void OthersClicked();
    void StopClicked();
    Routine Sing();

    Handle<UIInstantiator> band;
    Handle<UILabel> names;
    Handle<SceneObject> lights;
    FFT sound{256};
    bool isFirst = true;
    std::shared_ptr<Fiber> show = std::make_shared<Fiber>();
};
