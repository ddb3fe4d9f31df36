#pragma once

#include "ui/UIView.h"

// A gift waits: closes with 1 when the player wants it.
class FacebookEngagementRewardsClaimView final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>().Message("OnClaim", &UIView::CloseWith<1>); }
};
