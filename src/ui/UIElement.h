#pragma once

#include <vector>

#include "base/Event.h"
#include "base/Vectors.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

class Camera;

// How an element follows a change of its parent's size.
enum class UIAutoSizing : int {
    None = 0,
    FlexibleWidth = 1,   // free horizontal margins grow with the parent
    FlexibleHeight = 2,  // free vertical margins grow with the parent
    LeftAnchor = 4,      // this margin stays
    RightAnchor = 8,
    TopAnchor = 16,
    BottomAnchor = 32,
    AllCorners = 60,
};
constexpr UIAutoSizing operator|(UIAutoSizing a, UIAutoSizing b) {
    return static_cast<UIAutoSizing>(static_cast<int>(a) | static_cast<int>(b));
}

// The layout rectangle of an object, centred on its position. The position is measured from the centre of the parent's
// rectangle. A change of size lays out the elements below: by a UILayout on the same object, or by their anchors. That
// takes place once a frame, after all updates, the outermost changed element first.
class UIElement : public Component {
public:
    static void Describe(Description<UIElement>& type);

    vec2 Size() const { return mSize; }
    void SetSize(vec2 size) { SetNewSize(size, true); }
    virtual void SetNewSize(vec2 size, bool markForLayout);
    // Sets the size and lays out everything below at once.
    void SetSizeAndDoLayout(vec2 size);
    bool SizeIsValid() const { return !AlmostEqual(mSize, vec2(0)); }
    Event<> sizeHasChanged;
    void SizeChanged();  // tells everybody about the size

    void DoLayout();
    void MarkNeedsLayout();
    void MarkParentNeedsLayout();

    vec2 LocalPosition() const { return vec2(Owner().LocalPosition()); }
    void SetLocalPosition(vec2 position) {
        Owner().SetLocalPosition({position.x, position.y, Owner().LocalPosition().z});
    }
    // The distance of a point of the window from the element's centre, as this camera sees it.
    vec2 ScreenToContainerCoords(vec2 pixels, const Camera& camera) const;
    Rect GetRectInLocalPos() const { return Rect::FromCenter(LocalPosition(), mSize); }
    Rect GetRectInWorldPos() const { return Rect::FromCenter(vec2(Owner().Position()), mSize); }
    void SetRectInLocalPos(Rect rect);  // doesn't raise events, and doesn't lay out what lies below

    // The pivot, from (0, 0) lower left to (1, 1) upper right, is the point that stays when the element is turned or
    // resized around it.
    void RotateAroundPivot(float degrees) { RotateAroundPivot(degrees, pivot); }
    void RotateAroundPivot(float degrees, vec2 customPivot);
    void ScaleAroundPivot(vec2 size) { ScaleAroundPivot(size, pivot); }
    void ScaleAroundPivot(vec2 size, vec2 customPivot);

    bool HasSizeFlag(UIAutoSizing flag) const { return (static_cast<int>(autoSizing) & static_cast<int>(flag)) != 0; }

    vec2 pivot{0.5f, 0.5f};
    vec2 touchMargin{
        0};  // how much wider and higher its BoxCollider is: fingers need more room than small buttons have
    vec2 touchOffset{0};  // where that one's middle lies
    UIAutoSizing autoSizing = UIAutoSizing::None;
    bool layoutChildren = true;

protected:
    void Created() override { lastSize = Size(); }
    void Started() override;
    void Enabled() override;
    void Disabled() override { MarkParentNeedsLayout(); }

    vec2 mSize{0};

private:
    friend class UILayoutPass;
    void DefaultLayout();
    void FollowParent(vec2 oldParent, vec2 newParent);
    bool AnyParentsNeedLayout() const;
    vec2 PivotOffset(vec2 fromPivot) const;
    void FitCompanions();  // resizes the parts of the object that are as large as the element

    vec2 lastSize{0};
    bool needsLayout = false;
};

// Replaces the anchors of the element on the same object.
class UILayout : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    virtual void Layout() = 0;

protected:
    enum QueryFlags { None = 0, SortByName = 1, NoDisabled = 2 };
    std::vector<UIElement*> GetChildElements(int flags) const;
    vec2 ElementSize() const;
};

inline vec2 GetElementSize(const SceneObject& object) {
    const UIElement* element = object.Get<UIElement>();
    return element ? element->Size() : vec2(0);
}
