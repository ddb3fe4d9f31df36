#pragma once

#include "liveops/seasonpass/model/SeasonPassModel.h"
#include "ui/UIView.h"

class SeasonPassScreens;

// The season of Gallery/SeasonPass.json, with a button for each of its screens: `./play --show Gallery/SeasonPass`.
// Whoever plays with the peer gets it too, when that file lies in its folder as the schedule.
class SeasonPassGallery final : public UIView {
public:
    static void Describe(Description<SeasonPassGallery>& type);

protected:
    void ViewDidAppear() override;

private:
    void AddPoints() { season.progression->OnPointsAdded(100); }
    void BeginAnew();
    void ShowMainView();
    void ShowIntro();
    void ShowBuyPass();
    void ShowThanks();
    void ShowReminder();
    void ShowInfo();
    void ShowPointsInfo();
    void ShowUpdate();
    void ShowEnded();

    SeasonPassModel season;
    std::shared_ptr<SeasonPassScreens> screens;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
