#pragma once

#include "engine/skeleton/SkeletalAnimation.h"
#include "presentation/ViewTutorials.h"

// A small place that the captain shows: `./play --show Gallery/Tour`. Its tour stands in Tutorials/TourSample.
class TourGallery final : public UIView {
public:
    static void Describe(Description<TourGallery>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void ChestClicked();
    void SettingsClicked() {}
    void AgainClicked();

    Handle<SkeletalAnimation> chest;
    std::shared_ptr<ITutorials> tutorials;
};
