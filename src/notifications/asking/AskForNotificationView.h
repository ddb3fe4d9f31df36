#pragma once

#include "ui/UIView.h"

// It closes with 1 for yes. Whoever else closes it hasn't answered for the player.
class AskForNotificationView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>()
            .Message("OnAccept", &AskForNotificationView::OnAccept)
            .Message("OnDismiss", &AskForNotificationView::OnDismiss);
    }

private:
    void OnAccept(UIEvent&) { Close(1); }
    void OnDismiss(UIEvent&) { Close(0); }
};
