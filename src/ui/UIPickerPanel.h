#pragma once

#include "ui/UIListPanels.h"

// A row of equal slots that comes to rest with one of them in the middle: that one is picked.
class UIPickerPanel final : public UIListPanel {
public:
    static void Describe(Description<UIPickerPanel>& type);

    int SnapIndex() const { return currentSnapIndex; }
    void SetSnapIndex(int index) { currentSnapIndex = Clamp(index); }  // sets the index without moving the panel
    void SetSnapIndex(int index, bool withAnimation);
    Event<int> indexChanged;

    float snapSize = 0;  // the width of a slot
    int snapSpeed = 20;

protected:
    void OnPress(bool isDown) override;
    Rect GetOffsetBoundaries() const override { return {-snapSize / 2, 0, snapSize, 0}; }
    void ScrollLogic(vec2& offset, Edge vertical, Edge horizontal) override;

private:
    int Clamp(int index) const;
    float OffsetOf(int index) const { return -snapSize * (static_cast<float>(index) + 0.5f); }
    void UpdateSnapIndex();

    int currentSnapIndex = 0;
    float snapOffsetTarget = 0;
};
