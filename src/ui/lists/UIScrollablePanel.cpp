#include "ui/UIScrollablePanel.h"

#include <algorithm>
#include <limits>

#include "engine/app/Screen.h"
#include "engine/app/Time.h"
#include "engine/scene/NeedsComponent.h"
#include "ui/SafeArea.h"

void UIScrollablePanel::Describe(Description<UIScrollablePanel>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<UIElement>()})
        .Field("ScrollRoot", &UIScrollablePanel::scrollRoot)
        .Field("scrollAxis", &UIScrollablePanel::scrollAxis)
        .Field("damping", &UIScrollablePanel::damping)
        .Field("edgeDamping", &UIScrollablePanel::edgeDamping)
        .Field("edgeSeekSpeed", &UIScrollablePanel::edgeSeekSpeed)
        .Field("edgeElasticity", &UIScrollablePanel::edgeElasticity)
        .Field("startFromTop", &UIScrollablePanel::startFromTop)
        .Field("limitAutoContentSize", &UIScrollablePanel::limitAutoContentSize)
        .Field("autoContentSizeLimits", &UIScrollablePanel::autoContentSizeLimits)
        .Field("autoContentSizePadding", &UIScrollablePanel::autoContentSizePadding)
        .Field("autoDisableHiddenElements", &UIScrollablePanel::autoDisableHiddenElements)
        .Field("disableCellVisibility", &UIScrollablePanel::disableCellVisibility)
        .Field("isMouseScrollable", &UIScrollablePanel::isMouseScrollable)
        .Field("mouseScrollSpeed", &UIScrollablePanel::mouseScrollSpeed)
        .Field("forceVisibilityUpdate", &UIScrollablePanel::forceVisibilityUpdate)
        .Field("pixelPerfectCamera", &UIScrollablePanel::pixelPerfectCamera)
        .Message("OnPress", &UIScrollablePanel::OnPress)
        .Message("OnDrag", &UIScrollablePanel::OnDrag)
        .Message("OnReleaseAtPos", &UIScrollablePanel::OnReleaseAtPos)
        .Message("OnScroll", &UIScrollablePanel::OnScroll)
        .Message("OnPressCancelled", &UIScrollablePanel::OnPressCancelled)
        .Message("UIElementSizeChanged", &UIScrollablePanel::UIElementSizeChanged);
}

// ---- The content

void UIScrollablePanel::Created() { ScrollRoot(); }

SceneObject& UIScrollablePanel::ScrollRoot() {
    if (scrollRoot) return *scrollRoot;
    scrollRoot = Owner().Find("ScrollRoot");
    if (!scrollRoot) {
        scrollRoot = &SceneObject::Create("ScrollRoot", &Owner());
        scrollRoot->SetLayer(Owner().Layer());
    }
    SetScrollOffset(LowerLeft());
    UIElement* element = scrollRoot->Get<UIElement>();
    if (!element) element = &scrollRoot->Add<UIElement>();
    if (!element->SizeIsValid()) element->SetSize(vec2(1));  // from now on the element grows with the panel
    element->layoutChildren = Element().layoutChildren;
    if (element->layoutChildren) element->autoSizing = UIAutoSizing::LeftAnchor | UIAutoSizing::RightAnchor;
    return *scrollRoot;
}

std::vector<UIElement*> UIScrollablePanel::Cells() const {
    std::vector<UIElement*> cells;
    if (!scrollRoot) return cells;
    for (const auto& child : scrollRoot->Children()) {
        if (UIElement* element = child->Get<UIElement>()) cells.push_back(element);
    }
    return cells;
}

void UIScrollablePanel::MoveChildrenToScrollRoot() {
    SceneObject& root = ScrollRoot();
    for (const auto& child : std::vector(Owner().Children().begin(), Owner().Children().end())) {
        if (child.get() == &root) continue;
        child->SetParent(&root, SceneObject::Keep::World);
        if (UIElement* element = child->Get<UIElement>()) SetElementVisibility(*element, false);
    }
    CalculateContentSize();
}

// Moves the content so that its lower left corner, with the padding, lies on the root, and shows that corner.
void UIScrollablePanel::CalculateContentSize() {
    constexpr float far = std::numeric_limits<float>::max();
    vec2 low(scrollAxis == ScrollAxis::Vertical ? 0 : far, far),
        high(scrollAxis == ScrollAxis::Vertical ? 0 : -far, -far);
    if (limitAutoContentSize) {
        const Rect& limits = autoContentSizeLimits;
        low = glm::min(low, vec2(limits.x, limits.y));
        high = glm::max(high, vec2(limits.width, limits.height));
    } else {
        for (const UIElement* cell : Cells()) {
            if (!cell->IsEnabled()) continue;
            const Rect rect = cell->GetRectInLocalPos();
            low = glm::min(low, vec2(rect.x, rect.y));
            high = glm::max(high, vec2(rect.Right(), rect.Top()));
        }
    }
    if (low.x > high.x) low.x = high.x = 0;
    if (low.y > high.y) low.y = high.y = 0;

    const Rect& padding = autoContentSizePadding;
    for (const auto& child : ScrollRoot().Children())
        child->SetLocalPosition(child->LocalPosition() + vec3(vec2(padding.x, padding.y) - low, 0));
    totalContentSize = vec2(padding.x + padding.width, padding.y + padding.height) + high - low;
    SetScrollOffset(LowerLeft());
    UpdateCellVisibility(false);
}

void UIScrollablePanel::DestroyAllContent() {
    SceneObject& root = ScrollRoot();
    while (!root.Children().empty()) {
        const auto child = root.Children().back();
        child->SetParent(nullptr);  // a destroyed cell stays until the end of the frame, but must not count any more
        child->SetActive(false);
        child->Destroy();
    }
    totalContentSize = vec2(0);
    InvalidateOptimization();
}

void UIScrollablePanel::SetTotalContentSize(float width, float height) {
    totalContentSize = {width, height};
    UpdateCellVisibility(true);
}

// ---- The offset

vec2 UIScrollablePanel::OnAxis(vec2 value) const {
    return {scrollAxis == ScrollAxis::Vertical ? 0 : value.x, scrollAxis == ScrollAxis::Horizontal ? 0 : value.y};
}

UIScrollablePanel::Edge UIScrollablePanel::VerticalEdge() const {
    if (scrollAxis == ScrollAxis::Horizontal) return std::nullopt;
    const float bottom = -Size().y / 2, top = Size().y / 2 - totalContentSize.y;
    const float upper = startFromTop ? std::max(top, bottom) : bottom;
    const float lower = startFromTop ? top : std::min(top, bottom);
    return scrollOffset.y > upper ? Edge(upper) : scrollOffset.y < lower ? Edge(lower) : std::nullopt;
}

UIScrollablePanel::Edge UIScrollablePanel::HorizontalEdge() const {
    if (scrollAxis == ScrollAxis::Vertical) return std::nullopt;
    const Rect limits = GetOffsetBoundaries();
    const float upper = limits.x, lower = limits.x - std::max(0.0f, totalContentSize.x - limits.width);
    return scrollOffset.x > upper ? Edge(upper) : scrollOffset.x < lower ? Edge(lower) : std::nullopt;
}

vec2 UIScrollablePanel::OffsetWithinEnds() const {
    return {HorizontalEdge().value_or(scrollOffset.x), VerticalEdge().value_or(scrollOffset.y)};
}

void UIScrollablePanel::SetScrollOffset(vec2 offset) {
    if (!scrollRoot) return;
    scrollOffset = offset;
    sizeOfOffset = Size();
    if (customScrollChecker) offset = customScrollChecker(offset);
    if (pixelPerfectCamera && Screen::Height() > 0) {
        const float pixel = 2 * pixelPerfectCamera->orthographicSize / static_cast<float>(Screen::Height());
        offset = pixel * glm::floor(offset / pixel);
    }
    scrollRoot->SetLocalPosition(vec3(offset, 0));
}

// Keeps what was seen at the start of the panel in its place when the window changes.
void UIScrollablePanel::KeepPlace() {
    const vec2 grown = (Size() - sizeOfOffset) / 2.0f;
    if (!scrollRoot || isDragging || AlmostEqual(grown, vec2(0))) return;
    SetScrollOffset(scrollOffset + OnAxis({-grown.x, startFromTop ? grown.y : -grown.y}));
    SetScrollOffset(OffsetWithinEnds());
}

void UIScrollablePanel::UIElementSizeChanged() {
    KeepPlace();
    UpdateCellVisibility(forceVisibilityUpdate);
}

void UIScrollablePanel::Enabled() {
    KeepPlace();  // the panel heard of no change of the window while it was off
    UpdateCellVisibility(false);
}

void UIScrollablePanel::SetContentOffset(vec2 offset) {
    speed = vec2(0);
    SetScrollOffset(LowerLeft() - offset);
    UpdateCellVisibility(false);
}

void UIScrollablePanel::ScrollRectToVisible(Rect rect) {
    vec2 offset = scrollOffset;
    if (LowerLeft().x > rect.x + offset.x)
        offset.x = LowerLeft().x - rect.x;
    else if (UpperRight().x < rect.Right() + offset.x)
        offset.x = UpperRight().x - rect.Right();
    SetScrollOffset(offset);
    UpdateCellVisibility(false);
}

void UIScrollablePanel::SetScroll(vec2 target) { SetScrollInternal(target, false); }
void UIScrollablePanel::JumpToTarget(vec2 target) { SetScrollInternal(target, true); }

void UIScrollablePanel::SetScrollInternal(vec2 target, bool isJump) {
    speed = vec2(0);
    wheelSpeed = 0;
    SetScrollOffset(target);
    const vec2 within = OffsetWithinEnds();
    SetScrollOffset({scrollAxis == ScrollAxis::Vertical ? -totalContentSize.x / 2 : within.x,
                     scrollAxis == ScrollAxis::Horizontal ? -totalContentSize.y / 2 : within.y});
    const bool isSilent = isJump && checker;
    if (isSilent) checker->StartJump();
    UpdateCellVisibility(false);
    if (isSilent)
        checker->EndJump(
            [this](const Handle<UIElement>& element, bool isInside) { ElementVisibilityChanged(element, isInside); });
}

void UIScrollablePanel::SetScrollAnimated(vec2 target, float duration, Curve curve) {
    scrollAnimation->Start(ScrollWithAnimation(scrollOffset, target, duration, std::move(curve)));
}

Routine UIScrollablePanel::ScrollWithAnimation(vec2 start, vec2 target, float duration, Curve curve) {
    for (float time = 0; time < duration; time += Time::Delta()) {
        const float part = curve.IsEmpty() ? time / duration : curve.Evaluate(time / duration);
        SetScroll(start + (target - start) * std::clamp(part, 0.0f, 1.0f));
        co_yield NextFrame{};
    }
    SetScroll(target);
}

// The routine that waits may outlive the panel.
static Routine WaitForScroll(Handle<UIScrollablePanel> panel) {
    while (panel && panel->IsAnimating()) co_yield NextFrame{};
}
Routine UIScrollablePanel::WaitForScrollAnimation() { return WaitForScroll(this); }

// ---- Which cells are seen

bool UIScrollablePanel::ElementIsVisible(const UIElement& element) const {
    if (const auto* self = element.Get<IScrollVisibility>()) return self->ElementIsVisible();
    return !autoDisableHiddenElements || element.Owner().IsActiveSelf();
}

void UIScrollablePanel::SetElementVisibility(UIElement& element, bool isVisible) {
    if (auto* self = element.Get<IScrollVisibility>())
        self->SetElementIsVisible(isVisible);
    else if (autoDisableHiddenElements)
        element.Owner().SetActive(isVisible);
    onCellVisibilityChanged.Raise(element, isVisible);
}

void UIScrollablePanel::ElementVisibilityChanged(const Handle<UIElement>& element, bool isInside) {
    if (element && ElementIsVisible(*element) != isInside) SetElementVisibility(*element, isInside);
}

void UIScrollablePanel::UpdateCellVisibility(bool forceAll) {
    if (disableCellVisibility || !scrollRoot) return;
    // In wide windows the margins beside the screen show a part of the list, too.
    const vec2 seen = GetWindowInScreens();
    if (checker) {
        Rect view = Rect::FromCenter(-vec2(scrollRoot->LocalPosition()), Size() * seen);
        if (pixelPerfectCamera && Screen::Height() > 0) {
            const float pixel = 2 * pixelPerfectCamera->orthographicSize / static_cast<float>(Screen::Height());
            view.width -= pixel;
            view.height -= pixel;
        }
        // The checker follows also when all cells are reported anew below: its next jump only hides the cells that it
        // knows to be inside.
        checker->Check(view, [&](const Handle<UIElement>& element, bool isInside) {
            if (!forceAll) ElementVisibilityChanged(element, isInside);
        });
        if (!forceAll) return;
    }
    const Rect screen = Element().GetRectInWorldPos(), view = Rect::FromCenter(screen.Center(), screen.Size() * seen);
    for (UIElement* cell : Cells()) {
        const bool isInside = view.Overlaps(cell->GetRectInWorldPos());
        if (forceAll || ElementIsVisible(*cell) != isInside) SetElementVisibility(*cell, isInside);
    }
}

void UIScrollablePanel::SetAllCellsAsInvisible() {
    for (UIElement* cell : Cells()) {
        if (!ElementIsVisible(*cell)) continue;
        SetElementVisibility(*cell, false);
        onCellDisappear.Raise(*cell);
    }
}

void UIScrollablePanel::PrepareOptimization() {
    const std::vector<UIElement*> cells = Cells();
    checker = std::make_unique<Overlap2DChecker<Handle<UIElement>>>(
        std::vector<Handle<UIElement>>(cells.begin(), cells.end()),
        [](const Handle<UIElement>& cell) { return cell ? cell->GetRectInLocalPos() : Rect(); });
    UpdateCellVisibility(false);
}

void UIScrollablePanel::Disabled() {
    SetAllCellsAsInvisible();
    scrollAnimation->Terminate();
    OnPressCancelled();
}
