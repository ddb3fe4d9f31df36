#pragma once

#include "ui/UIView.h"

// For developers: gives and takes what tests need, and clears the map for pictures. Nothing in the game shows it:
// ./play --show Map/DeveloperView
class DeveloperView final : public UIView {
public:
    static void Describe(Description<DeveloperView>& type);

private:
    void UseOneLifeClicked();
    void AddCoinsClicked();
    void AddFortuneCookieClicked();
    void AddBoostersClicked();
    void ShowGimme();
    void ResetGateTimer();
    void ClearPlayerPrefs();
    void HideButtonLayer();
};
