#pragma once

#include "inventory/LivesOverlay.h"

// A smaller GetMoreLivesView: it shows the bar of lives, and goes when that is tapped.
class GetMoreLifeView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>().Message("ButtonCloseClicked", &UIView::CloseWith<0>);
    }

protected:
    void ViewWillAppear() override { livesOverlay = ObtainOverlay<LivesOverlay>(); }
    void ViewGotFocus() override {
        if (livesOverlay) livesOverlay->OnLifeButtonClicked = [this] { Close(0); };
    }
    void ViewLostFocus() override {
        if (livesOverlay) livesOverlay->OnLifeButtonClicked = {};
    }

private:
    Handle<LivesOverlay> livesOverlay;
};
