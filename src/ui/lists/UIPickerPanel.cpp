#include "ui/UIPickerPanel.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"

void UIPickerPanel::Describe(Description<UIPickerPanel>& type) {
    type.Extends<UIListPanel>()
        .Field("snapSize", &UIPickerPanel::snapSize)
        .Field("snapSpeed", &UIPickerPanel::snapSpeed);
}

int UIPickerPanel::Clamp(int index) const {
    const int slots = snapSize > 0 ? static_cast<int>(std::nearbyint(TotalContentSize().x / snapSize)) : 0;
    return std::clamp(index, 0, std::max(0, slots - 1));
}

void UIPickerPanel::SetSnapIndex(int index, bool withAnimation) {
    currentSnapIndex = Clamp(index);
    snapOffsetTarget = OffsetOf(currentSnapIndex);
    if (withAnimation) return;
    SetScrollOffset({snapOffsetTarget, ActualScrollOffset().y});
    UpdateCellVisibility(false);
}

void UIPickerPanel::UpdateSnapIndex() {
    if (scrollAxis == ScrollAxis::Horizontal && snapSize > 0)
        currentSnapIndex = Clamp(static_cast<int>(std::floor(-ActualScrollOffset().x / snapSize)));
}

void UIPickerPanel::OnPress(bool isDown) {
    if (isDown && glm::length(speed) > 0.01f) {
        UpdateSnapIndex();
        snapOffsetTarget = OffsetOf(currentSnapIndex);
    }
    UIListPanel::OnPress(isDown);
}

void UIPickerPanel::ScrollLogic(vec2& offset, Edge vertical, Edge horizontal) {
    const int before = currentSnapIndex;
    UIListPanel::ScrollLogic(offset, vertical, horizontal);
    UpdateSnapIndex();
    if (std::abs(speed.x) < 10 && snapSize > 0) {
        if (isDragging || speed.x != 0) snapOffsetTarget = OffsetOf(currentSnapIndex);
        if (!isDragging && scrollAxis == ScrollAxis::Horizontal) {
            speed.x = 0;
            const float way = snapOffsetTarget - offset.x;
            const bool isFar = std::abs(way) > 0.02f * Size().x;
            offset.x = isFar ? offset.x + way * std::min(1.0f, Time::Delta() * static_cast<float>(snapSpeed))
                             : snapOffsetTarget;
        }
    }
    if (currentSnapIndex != before) indexChanged.Raise(currentSnapIndex);
}
