#pragma once

#include "ui/UIView.h"

// Lies behind an advertisement of the network, which covers it. Who sees it taps, and can go back to the game.
class AdTransitionView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>()
            .Field("fullscreenButton", &AdTransitionView::fullscreenButton)
            .Field("elements", &AdTransitionView::elements);
        type.Message("ShowElements", &AdTransitionView::ShowElements)
            .Message("OnExitButtonClicked", &AdTransitionView::OnExitButtonClicked);
    }

    Event<> ExitButtonClicked;

private:
    void ShowElements();
    void OnExitButtonClicked() { ExitButtonClicked.Raise(); }

    Handle<SceneObject> fullscreenButton, elements;
};
