#pragma once

#include "ui/UIElement.h"

// The part of the screen that no notch or rounded corner covers, in pixels. A small share of its top is left free
// everywhere.
Rect GetSafeArea();

// The window's size in screens: a wide one shows more than the screen, at both sides.
vec2 GetWindowInScreens();

// An element that covers exactly the safe area of its view, whatever size is asked of it.
class UISafeAreaElement : public UIElement {
public:
    static void Describe(auto& type) { type.template Extends<UIElement>(); }

    void SetScreenAndSafeAreaRects(Rect screen, Rect safeArea);
    void SetNewSize(vec2 unused, bool markForLayout) override;

protected:
    void Enabled() override;

private:
    Rect screenRect, safeAreaRect;
    bool isPending = false;
};

// An element in the middle of its view that covers the whole window, also what a wide one shows beside the screen.
class UIWindowElement final : public UIElement {
public:
    static void Describe(auto& type) { type.template Extends<UIElement>(); }
};
