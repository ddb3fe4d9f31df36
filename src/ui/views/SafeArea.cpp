#include "ui/SafeArea.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Screen.h"
#include "ui/UIView.h"

Rect GetSafeArea() {
    constexpr float topPercent = 3.2f;
    Rect area = Screen::SafeArea();
    area.height -= std::trunc(area.height * topPercent / 100);
    return area;
}

vec2 GetWindowInScreens() {
    return {1 + 2 * static_cast<float>(Screen::Margin()) / static_cast<float>(std::max(1, Screen::Width())), 1};
}

void UISafeAreaElement::SetScreenAndSafeAreaRects(Rect screen, Rect safeArea) {
    screenRect = screen;
    safeAreaRect = safeArea;
    SetNewSize({}, false);  // the view itself may have kept its size, and then doesn't lay out its children
    DoLayout();
}

void UISafeAreaElement::SetNewSize(vec2, bool markForLayout) {
    const UIView* view = Owner().GetAbove<UIView>();
    isPending = !view || !view->IsActive();
    if (isPending) return;
    if (screenRect.width <= 0 || screenRect.height <= 0)
        screenRect = safeAreaRect = {0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    if (screenRect.width <= 0 || screenRect.height <= 0) return;
    const vec2 unitsPerPixel = view->CalculateViewSizeForScreen(screenRect.Size()) / screenRect.Size();
    Owner().SetLocalPosition(vec3(unitsPerPixel * (safeAreaRect.Center() - screenRect.Center()), 0));
    UIElement::SetNewSize(unitsPerPixel * safeAreaRect.Size(), markForLayout);
}

void UISafeAreaElement::Enabled() {
    UIElement::Enabled();
    if (isPending) SetNewSize({}, true);
}
