// The layouts that replace an element's anchors: rows, a grid, a stack, one that keeps proportions, and one that wraps
// its element around what it holds.
#pragma once

#include "ui/UIElement.h"

// Rows from the top left, in order of the children's names.
class UIFlowLayout final : public UILayout {
public:
    static void Describe(Description<UIFlowLayout>& type);
    void Layout() override;

    bool center = false, centerY = false;
    vec2 padding{0};
};

// Rows in the order of the children, from any side.
class UIAdvancedFlowLayout final : public UILayout {
public:
    enum class HorizontalFlowAlignment : int { Left = 0, Center = 1, Right = 2 };
    enum class VerticalFlowAlignment : int { Top = 0, Center = 1, Bottom = 2 };

    static void Describe(Description<UIAdvancedFlowLayout>& type);
    void Layout() override;

    HorizontalFlowAlignment horizontalAlignment = HorizontalFlowAlignment::Left;
    VerticalFlowAlignment verticalAlignment = VerticalFlowAlignment::Top;
    float horizontalSpacing = 0, verticalSpacing = 0;
    vec2 layoutPadding{0};
};

// Equal cells, row by row.
class UIGridLayout final : public UILayout {
public:
    static void Describe(Description<UIGridLayout>& type);
    void Layout() override;

    int numColums = 3;
    vec2 maxElementSize{0};
    bool rightAlign = false, centerAlign = false, centerCells = false;
    float centerCellsPadding = 0;
};

// A stack from the top; the children take the layout's width.
class UIVerticalLayout final : public UILayout {
public:
    enum class VAlignment : int { Top = 0, Center = 1, Bottom = 2 };

    static void Describe(Description<UIVerticalLayout>& type);
    void Layout() override;

    VAlignment alignment = VAlignment::Top;
    float spacing = 0;
};

enum class AspectCorrection : int { Fit = 0, Fill = 1 };

// Children keep their proportions inside the element, or around it.
class UIAspectLayout final : public UILayout {
public:
    static void Describe(Description<UIAspectLayout>& type);
    void Layout() override;

    AspectCorrection correction = AspectCorrection::Fit;
};

// The element takes the size of what it holds; the children stay where they are.
class UIContentFitter final : public UILayout {
public:
    static void Describe(Description<UIContentFitter>& type);
    void Layout() override;
};

// The size with this width by height that fits into the given one, or covers it.
vec2 CorrectSizeToAspect(vec2 size, float aspect, AspectCorrection correction);
