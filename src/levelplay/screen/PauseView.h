#pragma once

#include "ui/UIButton.h"
#include "ui/UIView.h"

// The game waits: sound and music can be switched, and the level begun anew. Closes with 1 for that, otherwise with 0.
class PauseView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>()
            .Message("ContinueClicked", &PauseView::ContinueClicked)
            .Message("RestartClicked", &PauseView::RestartClicked);
    }

private:
    void ContinueClicked(UIEvent&) { Close(0); }
    void RestartClicked(UIEvent&) { Close(1); }
};
