#include "ui/UIListPanels.h"

#include <algorithm>

#include "base/Errors.h"
#include "engine/app/Time.h"
#include "engine/scene/SourceLine.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

void UIListPanelBase::Describe(Description<UIListPanelBase>& type) {
    type.Extends<UIScrollablePanel>()
        .Field("cellZPosition", &UIListPanelBase::cellZPosition)
        .Field("paddingAmount", &UIListPanelBase::paddingAmount);
}

void UIListPanelBase::BeginAdding() {
    if (scrollAxis == ScrollAxis::Both) scrollAxis = ScrollAxis::Vertical;
    DestroyAllContent();
    elapsed = vec3(0);
}

void UIListPanelBase::EndAdding() {
    CalculateContentSize();
    SetScroll(startFromTop ? -totalContentSize : vec2(0));
}

void UIListPanelBase::Adopt(UIElement& element) {
    element.Owner().SetParent(&ScrollRoot());
    // The cells of a column follow the panel's width. The cells of a row don't: they would cover each other.
    element.autoSizing = scrollAxis == ScrollAxis::Horizontal ? UIAutoSizing::None
                                                              : UIAutoSizing::LeftAnchor | UIAutoSizing::RightAnchor;
    element.Owner().SetLayerOfTree(Owner().Layer());
}

// ---- Going to a cell, and moving one

void UIListPanelBase::SetScrollToItem(int index) {
    if (index < 0 || index >= CellCount()) Fail("Trying to scroll to a cell that doesn't exist. Index: {}", index);
    SetScroll(-vec2(ScrollRoot().Children()[static_cast<std::size_t>(index)]->LocalPosition()));
}

Routine UIListPanelBase::AnimateScrollToItem(int index, float duration, Curve curve) {
    if (index < 0 || index >= CellCount()) Fail("Trying to scroll to a cell that doesn't exist. Index: {}", index);
    SetScrollAnimated(-vec2(ScrollRoot().Children()[static_cast<std::size_t>(index)]->LocalPosition()), duration,
                      std::move(curve));
    co_yield WaitForScrollAnimation();
}

Routine UIListPanelBase::ForceUpdateCellVisibility(float duration) {
    for (; duration > 0; duration -= Time::Delta()) {
        UpdateCellVisibility(false);
        co_yield NextFrame{};
    }
}

Routine UIListPanelBase::AnimateCellToPosition(int from, int to, ListPanelAnimationOptions options) {
    if (std::min(from, to) < 0 || std::max(from, to) >= CellCount())
        Fail("Trying to animate a cell that doesn't exist. From: {} to: {}", from, to);
    const auto cell = [this](int index) {
        return Handle<SceneObject>(ScrollRoot().Children()[static_cast<std::size_t>(index)].get());
    };

    const Handle<SceneObject> moving = cell(from), target = cell(to);
    if (!moving->IsActive()) co_yield AnimateScrollToItem(from, options.autoScrollDuration, options.autoScrollCurve);
    const bool isFarAway = !target->IsActive();
    const float height = GetElementSize(*moving).y, step = from < to ? height : -height;
    const vec3 slot = target->LocalPosition();

    // Until the moving cell has arrived, it lies in front of the others and outside the list. It must come back however
    // this routine ends.
    co_yield OnExit{[self = Handle<UIListPanelBase>(this), moving, z = slot.z, isScaled = options.scaleMovingItem] {
        if (!self || !moving) return;
        if (moving->Parent() == &self->Owner()) moving->SetParent(&self->ScrollRoot(), SceneObject::Keep::World);
        if (isScaled) moving->SetLocalScale(1);
        moving->SetLocalPosition({moving->LocalPosition().x, moving->LocalPosition().y, z});
    }};
    moving->SetLocalPosition({moving->LocalPosition().x, moving->LocalPosition().y, options.movingItemZ});
    moving->SetParent(&Owner(), SceneObject::Keep::World);
    if (options.scaleMovingItem) {
        const vec3 scale = moving->LocalScale();
        co_yield FiberAnimation::ScaleTransform(moving, scale, scale + 0.2f, options.scaleCurve,
                                                options.scaleAnimationDuration);
        co_yield FiberHelper::Wait(options.pauseDuration);
    }

    std::vector<Routine> slides{ForceUpdateCellVisibility(options.translateAnimationDuration)};
    for (int i = std::min(from, to); i < std::max(from, to); ++i) {
        const vec3 start = cell(i)->LocalPosition();
        slides.push_back(FiberAnimation::MoveLocalTransform(cell(i), start, start + vec3(0, step, 0),
                                                            options.listContentTranslateCurve,
                                                            options.translateAnimationDuration));
    }
    co_yield FiberHelper::RunParallel(std::move(slides));
    co_yield FiberHelper::Wait(options.pauseDuration);
    if (isFarAway)
        co_yield AnimateScrollToItem(std::max(to - 1, 0), options.autoScrollDuration, options.autoScrollCurve);

    const vec3 place = ScrollRoot().PointToWorld(slot);
    co_yield FiberAnimation::MoveTransform(moving, moving->Position(), {place.x, place.y, moving->Position().z},
                                           options.translateCurve, options.translateAnimationDuration);
    co_yield FiberHelper::Wait(options.pauseDuration);

    moving->SetParent(&ScrollRoot(), SceneObject::Keep::World);
    if (options.scaleMovingItem)
        co_yield FiberAnimation::ScaleTransform(moving, moving->LocalScale(), vec3(1), options.scaleCurve,
                                                options.scaleAnimationDuration);
}

// ---- Placing cells

void UIListPanel::AddToContent(UIElement& element) {
    const vec2 size = element.Size();
    Adopt(element);
    const float down = startFromTop ? -1 : 1;
    element.Owner().SetLocalPosition(
        {elapsed.x + size.x / 2, elapsed.y + down * size.y / 2, cellZPosition + elapsed.z});
    if (scrollAxis == ScrollAxis::Horizontal) {
        element.SetSizeAndDoLayout({size.x, Size().y});
        elapsed.x += size.x + paddingAmount;
    } else {
        element.SetSizeAndDoLayout({Size().x, size.y});
        elapsed.y += down * (size.y + paddingAmount);
    }
}

void UIVerticalListVariableHeightItems::AddToContent(UIElement& element, bool doLayout) {
    Adopt(element);
    if (doLayout) element.SetSizeAndDoLayout({Size().x, element.Size().y});
    const vec2 size = element.Size();
    const float down = startFromTop ? -1 : 1;
    element.Owner().SetLocalPosition({size.x / 2, elapsed.y + down * size.y / 2, cellZPosition});
    elapsed = element.Owner().LocalPosition() + vec3(0, down * (paddingAmount + size.y / 2), 0);
}

void UIGridPanel::Describe(Description<UIGridPanel>& type) {
    type.Extends<UIListPanelBase>()
        .Field("showNumColumns", &UIGridPanel::showNumColumns)
        .Field("showNumRows", &UIGridPanel::showNumRows)
        .Field("paddingX", &UIGridPanel::paddingX)
        .Field("paddingY", &UIGridPanel::paddingY);
}

void UIGridPanel::AddToContent(std::span<UIElement* const> elements) {
    for (UIElement* element : elements) AddToContent(*element);
}

void UIGridPanel::DestroyAllContent() {
    UIListPanelBase::DestroyAllContent();
    items.clear();
}

void UIGridPanel::ArrangeItems() {
    std::erase_if(items, [](const Handle<UIElement>& item) { return !item; });
    if (items.empty()) return;
    const bool isVertical = scrollAxis == ScrollAxis::Vertical;
    if (showNumColumns < 1 || (!isVertical && showNumRows < 1))
        Fail("{} needs columns, and rows where it scrolls sideways", Whereabouts(Owner()));

    const auto columns = static_cast<float>(showNumColumns), rows = static_cast<float>(showNumRows);
    const vec2 first = items.front()->Size();
    vec2 cell(Size().x / columns - paddingX * (columns - 1) / columns, 0);
    if (showNumRows != 0)
        cell.y = Size().y / rows - paddingY * (rows - 1) / rows;
    else
        cell.y = first.x > 0 && first.y > 0 ? cell.x * first.y / first.x : cell.x;
    const float down = isVertical && startFromTop ? -1 : 1;
    for (int i = 0; i < static_cast<int>(items.size()); ++i) {
        UIElement& item = *items[static_cast<std::size_t>(i)];
        const vec2 place(isVertical ? i % showNumColumns : i / showNumRows,
                         isVertical ? i / showNumColumns : i % showNumRows);
        item.Owner().SetActive(true);
        item.Owner().SetParent(&ScrollRoot());
        item.Owner().SetLayerOfTree(Owner().Layer());
        item.SetSize(cell);
        item.Owner().SetLocalScale(1);
        const vec2 middle = cell / 2.0f + (cell + vec2(paddingX, paddingY)) * place;
        item.Owner().SetLocalPosition({middle.x, down * middle.y, 0});
    }
    CalculateContentSize();
}
