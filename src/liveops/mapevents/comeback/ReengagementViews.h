#pragma once

#include "ui/UIView.h"

// Welcome back: there are more balls in the next level, or the gate is open.
class ReengagementRewardsView final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};
class ReengagementRewardsGateView final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};
