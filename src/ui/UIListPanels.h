// Scrollable panels that are filled by code, cell by cell:
//
//   list->BeginAdding();
//   for (const Friend& one : friends) list->AddToContent(MakeRow(one));
//   list->EndAdding();
#pragma once

#include <span>
#include <vector>

#include "ui/UIScrollablePanel.h"

// How a cell moves to another place.
struct ListPanelAnimationOptions {
    bool scaleMovingItem = true;
    float scaleAnimationDuration = 0.5f, translateAnimationDuration = 0.5f, autoScrollDuration = 0.4f,
          pauseDuration = 0.2f;
    float movingItemZ = -50;
    Curve scaleCurve, translateCurve, autoScrollCurve, listContentTranslateCurve;
};

class UIListPanelBase : public UIScrollablePanel {
public:
    static void Describe(Description<UIListPanelBase>& type);

    void BeginAdding();  // removes the present cells
    virtual void AddToContent(UIElement& element) = 0;
    void EndAdding();  // measures the content, and scrolls to its start

    // These scroll to a cell. Its index is its place among the children of the root.
    void SetScrollToItem(int index);
    Routine AnimateScrollToItem(int index, float duration, Curve curve = {});
    // Moves a cell to another place while the cells between make room. This works for lists that grow downwards.
    // Afterwards the moved cell is the last child of the root.
    Routine AnimateCellToPosition(int from, int to, ListPanelAnimationOptions options = {});
    Routine ForceUpdateCellVisibility(float duration);

    float cellZPosition = 0;
    float paddingAmount = 0;  // between two cells

protected:
    int CellCount() { return static_cast<int>(ScrollRoot().Children().size()); }
    // Turns an element into a cell: it lies below the root, on the panel's layer, and is as wide as the panel says.
    void Adopt(UIElement& element);

    vec3 elapsed{0};  // where the next cell goes
};

// One cell after another, each as wide as the panel, or as high where the panel scrolls sideways.
class UIListPanel : public UIListPanelBase {
public:
    static void Describe(auto& type) { type.template Extends<UIListPanelBase>(); }
    void AddToContent(UIElement& element) override;
};

// A column of cells of any height.
class UIVerticalListVariableHeightItems final : public UIListPanelBase {
public:
    static void Describe(auto& type) { type.template Extends<UIListPanelBase>(); }
    void AddToContent(UIElement& element) override { AddToContent(element, true); }
    void AddToContent(UIElement& element, bool doLayout);
};

// Equal cells in rows and columns, placed all at once.
class UIGridPanel final : public UIListPanelBase {
public:
    static void Describe(Description<UIGridPanel>& type);
    void AddToContent(UIElement& element) override { items.emplace_back(&element); }
    void AddToContent(std::span<UIElement* const> elements);
    void ArrangeItems();
    void DestroyAllContent() override;

    int showNumColumns = 1;
    int showNumRows = 0;  // 0: as high as the first item's proportions say
    float paddingX = 0, paddingY = 0;

private:
    std::vector<Handle<UIElement>> items;
};
