#pragma once

#include "map/SideButtonsArea.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

struct UIEvent;

// What lies over the main map: lives and coins, the settings, and the way on. Made anew whenever the map comes.
class MainMapButtonsView final : public UIView {
public:
    static void Describe(Description<MainMapButtonsView>& type);

    Event<> PlayClicked, GotFocus;
    void ShowNextLevel(const std::string& name) { nextLevel->SetText(name); }

protected:
    void Enabled() override { buttonsArea->Init(); }
    void ViewGotFocus() override { GotFocus.Raise(); }

private:
    void ClickedPlay(UIEvent&) { PlayClicked.Raise(); }
    void ClickedSettings(UIEvent&);

    Handle<UILabel> nextLevel;
    Handle<SideButtonsArea> buttonsArea;
};
