#pragma once

#include "ui/UIView.h"

class LiveVersionUpdateView final : public UIView {
public:
    static constexpr int update = 0, notNow = 1;  // what it closes with
    static void Describe(auto& type) {
        type.template Extends<UIView>();
        type.Message("UpdateButtonClicked", &UIView::CloseWith<update>)
            .Message("NotNowButtonClicked", &UIView::CloseWith<notNow>);
    }
};
