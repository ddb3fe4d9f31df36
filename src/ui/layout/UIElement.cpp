#include "ui/UIElement.h"

#include <algorithm>

#include "engine/render/Camera.h"
#include "engine/render/ClipArea.h"
#include "engine/scene/Scene.h"
#include "ui/UIWidget.h"

// Lays out what is marked, once a frame.
class UILayoutPass final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    static void Add(UIElement& element) {
        static Handle<UILayoutPass> instance;
        if (!instance) instance = &SceneObject::Create("UILayoutPass").SurviveSceneChanges().Add<UILayoutPass>();
        instance->marked.emplace_back(&element);
    }

protected:
    void Created() override {
        subscription = Scene::Current().layout.Subscribe([this] { Run(); });
    }

private:
    void Run() {
        // Layouts may mark others; those are done in the same frame.
        for (int round = 0; !marked.empty() && round < 20; ++round) {
            const auto now = std::exchange(marked, {});
            for (const Handle<UIElement>& element : now) {
                if (!element || !element->needsLayout || !element->IsActive()) continue;
                if (element->AnyParentsNeedLayout())
                    marked.push_back(element);
                else
                    element->DoLayout();
            }
        }
    }

    std::vector<Handle<UIElement>> marked;
    Subscription subscription;
};

void UIElement::Describe(Description<UIElement>& type) {
    type.Extends<Component>()
        .Field("mSize", &UIElement::mSize)
        .Field("touchMargin", &UIElement::touchMargin)
        .Field("touchOffset", &UIElement::touchOffset)
        .Field("pivot", &UIElement::pivot)
        .Field("autoSizing", &UIElement::autoSizing)
        .Field("layoutChildren", &UIElement::layoutChildren);
}

void UIElement::Started() {
    if (!SizeIsValid()) {
        Owner().Send("UIElementNeedDefaultSize");
        if (!SizeIsValid()) mSize = vec2(1);
    }
    MarkParentNeedsLayout();
}

void UIElement::Enabled() {
    FitCompanions();
    if (needsLayout) UILayoutPass::Add(*this);
    MarkParentNeedsLayout();
}

void UIElement::FitCompanions() {
    if (BoxCollider* collider = Get<BoxCollider>()) {
        collider->center = vec3(touchOffset, 0);
        collider->size = vec3(mSize + touchMargin, collider->size.z > 0 ? collider->size.z : 1);
    }
    if (ClipArea* clip = Get<ClipArea>()) clip->size = mSize;
}

void UIElement::MarkNeedsLayout() {
    if (std::exchange(needsLayout, true) || !Owner().IsInScene()) return;
    UILayoutPass::Add(*this);
}

void UIElement::MarkParentNeedsLayout() {
    if (!Owner().Parent()) return;
    UIElement* parent = Owner().Parent()->Get<UIElement>();
    if (parent && parent->layoutChildren) parent->MarkNeedsLayout();
}

bool UIElement::AnyParentsNeedLayout() const {
    for (const SceneObject* object = Owner().Parent(); object; object = object->Parent()) {
        const UIElement* element = object->Get<UIElement>();
        if (!element) return false;
        if (element->needsLayout && element->IsActive()) return true;
    }
    return false;
}

void UIElement::SetNewSize(vec2 size, bool markForLayout) {
    if (AlmostEqual(size, mSize)) return;
    mSize = size;
    if (markForLayout) MarkNeedsLayout();
    SizeChanged();
}

void UIElement::SizeChanged() {
    Owner().Send("UIElementSizeChanged");
    sizeHasChanged.Raise();
    FitCompanions();
    if (UIWidget* widget = Get<UIWidget>(); widget && !widget->IsMarkedForChange()) widget->MarkAsChanged();
}

void UIElement::SetSizeAndDoLayout(vec2 size) {
    lastSize = Size();
    mSize = size;
    DoLayout();
    const auto tell = [](auto& self, SceneObject& object) -> void {
        if (UIElement* element = object.Get<UIElement>()) element->SizeChanged();
        for (std::size_t i = 0; i < object.Children().size(); ++i) self(self, *object.Children()[i]);
    };
    tell(tell, Owner());
}

void UIElement::DoLayout() {
    needsLayout = false;
    if (!layoutChildren || !SizeIsValid()) return;
    if (AlmostEqual(lastSize, vec2(0))) lastSize = mSize;
    UILayout* layout = Get<UILayout>();
    if (layout && layout->IsEnabled())
        layout->Layout();
    else
        DefaultLayout();
    lastSize = Size();
}

void UIElement::DefaultLayout() {
    const vec2 oldSize = lastSize, newSize = mSize;
    for (std::size_t i = 0; i < Owner().Children().size(); ++i) {
        if (UIElement* child = Owner().Children()[i]->Get<UIElement>()) child->FollowParent(oldSize, newSize);
    }
}

namespace {

struct Span {
    float low, high;
};

// Moves one axis of an element with its parent: depending on the anchors, the margins to the parent's edges stay, grow
// with it, or share the difference.
Span Follow(Span span, float oldParent, float newParent, bool isFlexible, bool isLowFixed, bool isHighFixed) {
    float low = span.low + oldParent / 2, high = oldParent / 2 - span.high;
    if (isFlexible && oldParent != 0) {
        const float ratio = newParent / oldParent;
        if (!isLowFixed) low *= ratio;
        if (!isHighFixed) high *= ratio;
    } else {
        const float difference = (newParent - oldParent) * (isLowFixed || isHighFixed ? 1 : 0.5f);
        if (!isLowFixed) low += difference;
        if (!isHighFixed) high += difference;
    }
    return {low - newParent / 2, newParent / 2 - high};
}

}  // namespace

void UIElement::FollowParent(vec2 oldParent, vec2 newParent) {
    if (oldParent == newParent) {  // the parent has kept its size; computing again would only gather rounding errors
        const bool isHidden = !Owner().IsActiveSelf() && Owner().Parent()->IsActive();
        if (isHidden && !needsLayout)
            return;  // a hidden element is laid out when it comes back: a long list hides nearly all its rows
        lastSize = Size();
        return DoLayout();
    }
    const Rect rect = GetRectInLocalPos();
    const Span x = Follow({rect.x, rect.Right()}, oldParent.x, newParent.x, HasSizeFlag(UIAutoSizing::FlexibleWidth),
                          HasSizeFlag(UIAutoSizing::LeftAnchor), HasSizeFlag(UIAutoSizing::RightAnchor));
    const Span y = Follow({rect.y, rect.Top()}, oldParent.y, newParent.y, HasSizeFlag(UIAutoSizing::FlexibleHeight),
                          HasSizeFlag(UIAutoSizing::BottomAnchor), HasSizeFlag(UIAutoSizing::TopAnchor));
    SetLocalPosition({(x.low + x.high) / 2, (y.low + y.high) / 2});
    lastSize = Size();
    SetNewSize({x.high - x.low, y.high - y.low}, false);
    DoLayout();
}

vec2 UIElement::ScreenToContainerCoords(vec2 pixels, const Camera& camera) const {
    return vec2(camera.ScreenToWorld(pixels)) - vec2(Owner().Position());
}

void UIElement::SetRectInLocalPos(Rect rect) {
    SetLocalPosition(rect.Center());
    mSize = rect.Size();
}

// Returns the way from the element's centre to a pivot, in the parent's space.
vec2 UIElement::PivotOffset(vec2 fromPivot) const {
    return vec2(Owner().LocalRotation() * vec3(mSize * (fromPivot - 0.5f), 0));
}

void UIElement::RotateAroundPivot(float degrees, vec2 customPivot) {
    const vec2 fixed = LocalPosition() + PivotOffset(customPivot);
    Owner().SetLocalAngle(degrees);
    SetLocalPosition(fixed - PivotOffset(customPivot));
}

void UIElement::ScaleAroundPivot(vec2 size, vec2 customPivot) {
    const vec2 fixed = LocalPosition() + PivotOffset(customPivot);
    SetNewSize(size, true);
    SetLocalPosition(fixed - PivotOffset(customPivot));
}

std::vector<UIElement*> UILayout::GetChildElements(int flags) const {
    std::vector<UIElement*> elements;
    for (const auto& child : Owner().Children()) {
        UIElement* element = child->Get<UIElement>();
        if (element && (!(flags & NoDisabled) || child->IsActive())) elements.push_back(element);
    }
    if (flags & SortByName) {
        // Sorts by name without regard to case. Where names differ in case only, lower case comes first.
        std::ranges::stable_sort(elements, [](const UIElement* a, const UIElement* b) {
            const std::string &left = a->Owner().Name(), &right = b->Owner().Name();
            const auto lower = [](unsigned char letter) { return std::tolower(letter); };
            const int order = std::ranges::lexicographical_compare(left, right, {}, lower, lower)   ? -1
                              : std::ranges::lexicographical_compare(right, left, {}, lower, lower) ? 1
                                                                                                    : 0;
            return order != 0 ? order < 0 : left > right;
        });
    }
    return elements;
}

vec2 UILayout::ElementSize() const { return GetElementSize(Owner()); }
