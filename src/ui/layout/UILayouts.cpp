#include "ui/UILayouts.h"

#include <algorithm>
#include <cmath>

vec2 CorrectSizeToAspect(vec2 size, float wanted, AspectCorrection correction) {
    const float aspect = size.y == 0 ? 0 : size.x / size.y;
    const bool followsHeight = (aspect < wanted) == (correction == AspectCorrection::Fill);
    return followsHeight ? vec2(size.y * wanted, size.y) : vec2(size.x, size.x / wanted);
}

void UIFlowLayout::Describe(Description<UIFlowLayout>& type) {
    type.Extends<UILayout>()
        .Field("center", &UIFlowLayout::center)
        .Field("centerY", &UIFlowLayout::centerY)
        .Field("padding", &UIFlowLayout::padding);
}

void UIFlowLayout::Layout() {
    const auto children = GetChildElements(SortByName | NoDisabled);
    const vec2 size = ElementSize();
    const float start = padding.x - size.x / 2;
    float x = start, y = size.y / 2, rowHeight = 0;
    std::size_t rowStart = 0;
    const auto finishRow = [&](std::size_t end) {
        const vec2 offset(center ? (size.x / 2 - x) / 2 : 0, centerY ? -(size.y - rowHeight) / 2 : 0);
        for (std::size_t i = rowStart; i < end; ++i) {
            const float middle = centerY ? (children[i]->Size().y - rowHeight) / 2 : 0;
            children[i]->SetLocalPosition(children[i]->LocalPosition() + offset + vec2(0, middle));
        }
        rowStart = end;
    };
    for (std::size_t i = 0; i < children.size(); ++i) {
        const vec2 child = children[i]->Size();
        if (x != start && x + child.x > size.x / 2) {
            finishRow(i);
            y -= rowHeight + padding.y;
            x = start;
        }
        children[i]->SetLocalPosition({x + child.x / 2, y - child.y / 2});
        rowHeight = std::max(rowHeight, child.y);
        x += child.x + padding.x;
    }
    finishRow(children.size());
}

void UIAdvancedFlowLayout::Describe(Description<UIAdvancedFlowLayout>& type) {
    type.Extends<UILayout>()
        .Field("HorizontalAlignment", &UIAdvancedFlowLayout::horizontalAlignment)
        .Field("VerticalAlignment", &UIAdvancedFlowLayout::verticalAlignment)
        .Field("HorizontalSpacing", &UIAdvancedFlowLayout::horizontalSpacing)
        .Field("VertialSpacing", &UIAdvancedFlowLayout::verticalSpacing)
        .Field("LayoutPadding", &UIAdvancedFlowLayout::layoutPadding);
}

void UIAdvancedFlowLayout::Layout() {
    const auto children = GetChildElements(NoDisabled);
    if (children.empty()) return;
    const vec2 size = ElementSize();
    const bool isRight = horizontalAlignment == HorizontalFlowAlignment::Right,
               isBottom = verticalAlignment == VerticalFlowAlignment::Bottom;
    const float right = size.x / 2 - layoutPadding.x, top = size.y / 2 - layoutPadding.y;
    const float toSide = isRight ? -1 : 1, toNext = isBottom ? 1 : -1;
    const float start = isRight ? right : -right;
    float x = start, y = isBottom ? -top : top, rowWidth = 0, rowHeight = 0, contentHeight = 0;
    std::size_t rowStart = 0;

    const auto centerRow = [&](std::size_t end) {
        if (horizontalAlignment != HorizontalFlowAlignment::Center) return;
        const float offset = (size.x - 2 * layoutPadding.x - (rowWidth - horizontalSpacing)) / 2;
        for (std::size_t i = rowStart; i < end; ++i)
            children[i]->SetLocalPosition(children[i]->LocalPosition() + vec2(offset, 0));
    };
    const auto nextRow = [&](std::size_t first, float height) {
        contentHeight += verticalSpacing + height;
        y += toNext * (verticalSpacing + height);
        x = start;
        rowStart = first;
        rowWidth = rowHeight = 0;
    };
    for (std::size_t i = 0; i < children.size(); ++i) {
        const vec2 child = children[i]->Size();
        const auto place = [&] { children[i]->SetLocalPosition({x + toSide * child.x / 2, y + toNext * child.y / 2}); };
        if (rowWidth == 0 && child.x > size.x) {
            place();
            nextRow(i + 1, child.y);
            continue;
        }
        if (toSide * x + child.x > right) {
            centerRow(i);
            nextRow(i, rowHeight);
        }
        place();
        x += toSide * (child.x + horizontalSpacing);
        rowWidth += child.x + horizontalSpacing;
        rowHeight = std::max(rowHeight, child.y);
    }
    centerRow(children.size());
    if (verticalAlignment != VerticalFlowAlignment::Center) return;
    const float offset = (size.y - 2 * layoutPadding.y - (contentHeight + rowHeight)) / 2;
    for (UIElement* child : children) child->SetLocalPosition(child->LocalPosition() - vec2(0, offset));
}

void UIGridLayout::Describe(Description<UIGridLayout>& type) {
    type.Extends<UILayout>()
        .Field("numColums", &UIGridLayout::numColums)
        .Field("maxElementSize", &UIGridLayout::maxElementSize)
        .Field("rightAlign", &UIGridLayout::rightAlign)
        .Field("centerAlign", &UIGridLayout::centerAlign)
        .Field("centerCells", &UIGridLayout::centerCells)
        .Field("centerCellsPadding", &UIGridLayout::centerCellsPadding);
}

void UIGridLayout::Layout() {
    const auto children = GetChildElements(SortByName | NoDisabled);
    numColums = std::max(numColums, 1);
    const int count = static_cast<int>(children.size()), rows = std::max((count + numColums - 1) / numColums, 1);
    const auto columnCount = static_cast<float>(numColums), rowCount = static_cast<float>(rows);
    vec2 size = ElementSize();
    if (centerCells) {
        const vec2 cell(maxElementSize.x > 0 ? maxElementSize.x : size.y / rowCount,
                        maxElementSize.y > 0 ? maxElementSize.y : size.x / columnCount);
        size = glm::min(size,
                        centerCellsPadding * vec2(columnCount - 1, rowCount - 1) + cell * vec2(columnCount, rowCount));
    }
    const vec2 cell = size / vec2(columnCount, rowCount);
    const auto centerOf = [&](int index) {
        return vec2((static_cast<float>(index % numColums) - (columnCount - 1) / 2) * cell.x,
                    ((rowCount - 1) / 2 - static_cast<float>(index / numColums)) * cell.y);
    };
    for (int i = 0; i < count; ++i) {
        UIElement& child = *children[static_cast<std::size_t>(i)];
        child.SetSize({maxElementSize.x > 0 ? std::min(cell.x, maxElementSize.x) : cell.x,
                       maxElementSize.y > 0 ? std::min(cell.y, maxElementSize.y) : cell.y});
        vec2 position = centerOf(rightAlign ? rows * numColums - 1 - i : i);
        if (!rightAlign && centerAlign && i >= numColums * (rows - 1))
            position.x += cell.x * static_cast<float>(numColums * rows - count) / 2;
        child.SetLocalPosition(position);
    }
}

void UIVerticalLayout::Describe(Description<UIVerticalLayout>& type) {
    type.Extends<UILayout>()
        .Field("alignment", &UIVerticalLayout::alignment)
        .Field("spacing", &UIVerticalLayout::spacing);
}

void UIVerticalLayout::Layout() {
    const auto children = GetChildElements(SortByName | NoDisabled);
    const vec2 size = ElementSize();
    float used = 0;
    for (UIElement* child : children) {
        if (child != children.front()) used += spacing;
        child->SetLocalPosition({0, size.y / 2 - used - child->Size().y / 2});
        used += child->Size().y;
    }
    const float shift = alignment == VAlignment::Bottom   ? used - size.y
                        : alignment == VAlignment::Center ? (used - size.y) / 2
                                                          : 0;
    for (UIElement* child : children) {
        child->SetLocalPosition(child->LocalPosition() + vec2(0, shift));
        child->SetSizeAndDoLayout({size.x, child->Size().y});
    }
}

void UIAspectLayout::Describe(Description<UIAspectLayout>& type) {
    type.Extends<UILayout>().Field("correction", &UIAspectLayout::correction);
}

void UIAspectLayout::Layout() {
    for (UIElement* child : GetChildElements(None)) {
        const vec2 own = child->Size();
        if (own.x <= 0 || own.y <= 0) continue;  // an element without a size has no proportions to keep
        child->SetSize(CorrectSizeToAspect(ElementSize(), own.x / own.y, correction));
        child->SetLocalPosition(vec2(0));
    }
}

void UIContentFitter::Describe(Description<UIContentFitter>& type) { type.Extends<UILayout>(); }

void UIContentFitter::Layout() {
    UIElement* element = Get<UIElement>();
    if (!element) return;
    const auto children = GetChildElements(None);
    std::vector<vec3> places;
    vec2 low(0), high(0);
    for (UIElement* child : children) {
        const Rect rect = child->GetRectInWorldPos();
        low = places.empty() ? vec2(rect.x, rect.y) : glm::min(low, vec2(rect.x, rect.y));
        high = places.empty() ? vec2(rect.Right(), rect.Top()) : glm::max(high, vec2(rect.Right(), rect.Top()));
        places.push_back(child->Owner().Position());
    }
    element->SetNewSize(high - low, false);
    Owner().SetPosition(vec3((low + high) / 2.0f, Owner().Position().z));
    for (std::size_t i = 0; i < children.size(); ++i) children[i]->Owner().SetPosition(places[i]);
}
