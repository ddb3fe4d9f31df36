#pragma once

#include "ui/UIView.h"

struct UIEvent;

// For developers: gives and takes what tests need, and clears the map for pictures. Nothing in the game shows it:
// ./play --show Map/DeveloperView
class DeveloperView final : public UIView {
public:
    static void Describe(Description<DeveloperView>& type);

private:
    void ButtonCloseClicked(UIEvent&) { Close(0); }
    void UseOneLifeClicked(UIEvent&);
    void AddCoinsClicked(UIEvent&);
    void AddFortuneCookieClicked(UIEvent&);
    void AddBoostersClicked(UIEvent&);
    void ShowGimme(UIEvent&);
    void ResetGateTimer(UIEvent&);
    void ClearPlayerPrefs(UIEvent&);
    void HideButtonLayer(UIEvent&);
};
