#pragma once

#include "map/hud/sides/SideButtonsArea.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// What lies over the main map: lives, coins and stars, the settings, and the way on. Made anew whenever the map comes.
class MainMapButtonsView final : public UIView {
public:
    static void Describe(Description<MainMapButtonsView>& type);

    Event<> PlayClicked, GotFocus;
    void ShowNextLevel(const std::string& name) { nextLevel->SetText(name); }

protected:
    void Enabled() override;
    void Disabled() override {
        badges->Terminate();
        lettersUpdated.End();
    }
    void ViewGotFocus() override;
    void Update() override;

private:
    void ClickedPlay() { PlayClicked.Raise(); }
    void ClickedSettings();
    void ClickedAchievements();
    void ClickedInbox();
    void ClickedEvents();
    void ShowStars();
    void UpdateButtons();
    Routine KeepButtonsUpToDate();

    Handle<UILabel> nextLevel, stars;
    Handle<SideButtonsArea> buttonsArea;
    Handle<UIInstantiator> achievementsButton, inboxButton, eventsButton;  // each a ButtonWithBadge; may be missing
    Subscription lettersUpdated;
    int updatesBetweenLooks = 1;
    std::shared_ptr<Fiber> badges = std::make_shared<Fiber>();
};
