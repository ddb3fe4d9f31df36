#pragma once

#include "ui/UIView.h"

// Asks the player for permission to send him messages. Closes with 1 for yes. If something else closes it, the player
// hasn't answered.
class AskForNotificationView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>()
            .Message("OnAccept", &UIView::CloseWith<1>)
            .Message("OnDismiss", &UIView::CloseWith<0>);
    }
};
