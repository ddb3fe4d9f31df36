#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "base/Curve.h"
#include "engine/render/Camera.h"
#include "runtime/Fiber.h"
#include "ui/Overlap2DChecker.h"
#include "ui/UIElement.h"

enum class ScrollAxis : int { Horizontal = 0, Vertical = 1, Both = 2 };

// A part of the content that shows and hides itself. Others are switched off while they are out of sight.
class IScrollVisibility {
public:
    virtual ~IScrollVisibility() = default;
    virtual bool ElementIsVisible() const = 0;
    virtual void SetElementIsVisible(bool isVisible) = 0;
};

// A window through which a larger content is seen. A finger drags the content, it slides on when it is let go, and
// springs back from its ends. The content hangs below "ScrollRoot", whose place in the panel is the scroll offset.
//
// The panel's collider has to lie in front of the content, so give it some depth; what the finger does without
// scrolling is handed on to the object behind it. A ClipArea on the same object cuts off what sticks out.
class UIScrollablePanel : public Component {
public:
    static void Describe(Description<UIScrollablePanel>& type);

    Event<UIElement&, bool> onCellVisibilityChanged;
    Event<UIElement&> onCellDisappear;
    Event<SceneObject&> onContentClicked;

    // The content, measured from its lower left corner.
    SceneObject& ScrollRoot();
    void MoveChildrenToScrollRoot();
    void CalculateContentSize();
    virtual void DestroyAllContent();
    vec2 TotalContentSize() const { return totalContentSize; }
    void SetTotalContentSize(float width, float height);

    // How far the content is scrolled.
    vec2 ActualScrollOffset() const { return scrollOffset; }
    void SetContentOffset(vec2 offset);   // from the lower left corner
    void SetScroll(vec2 target);          // keeps the content within its ends
    void JumpToTarget(vec2 target);       // the same as SetScroll, but for long distances; needs PrepareOptimization
    void ScrollRectToVisible(Rect rect);  // scrolls sideways until the rectangle is visible
    void SetScrollAnimated(vec2 target, float duration, Curve curve = {});
    Routine WaitForScrollAnimation();
    bool IsAnimating() const { return !scrollAnimation->IsTerminated(); }

    void EnableDragging() { canDrag = true; }
    void DisableDragging() { canDrag = false; }
    bool IsDragging() const { return isDragging; }
    vec2 Speed() const { return speed; }  // in units in 1/60 second

    vec2 Size() const { return Element().Size(); }
    void SetSize(vec2 size) { Element().SetSize(size); }
    UIElement& Element() const { return Owner().Need<UIElement>(); }
    vec2 LowerLeft() const { return -Size() / 2.0f; }
    vec2 UpperRight() const { return Size() / 2.0f; }
    Camera* ViewCamera() const;

    // Hides the cells that are out of sight. If there are very many cells, call PrepareOptimization once all of them
    // exist.
    void UpdateCellVisibility(bool forceAll);
    void PrepareOptimization();
    void InvalidateOptimization() { checker.reset(); }

    ScrollAxis scrollAxis = ScrollAxis::Horizontal;
    float damping = 0.98f;                           // of the speed, in 1/60 second
    float edgeDamping = 0.5f;                        // the same beyond the ends
    float edgeSeekSpeed = 5, edgeElasticity = 0.5f;  // how it springs back, and gives way to the finger there
    bool startFromTop = false;                       // grows downwards
    bool limitAutoContentSize = false;               // takes the limits in place of the measured size
    Rect autoContentSizeLimits;                      // left, bottom, right, top
    bool autoDisableHiddenElements = true, disableCellVisibility = false;
    bool isMouseScrollable = false;
    float mouseScrollSpeed = 30;
    bool forceVisibilityUpdate = false;             // with each change of size
    Rect autoContentSizePadding;                    // left, bottom, right, top
    Handle<Camera> pixelPerfectCamera;              // moves in whole pixels of this camera
    std::function<vec2(vec2)> customScrollChecker;  // can change each offset before it is used

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Update() override { OnUpdate(); }

    // What subclasses change.
    using Edge = std::optional<float>;
    virtual void OnUpdate();
    virtual void OnPress(bool isDown);
    virtual Rect GetOffsetBoundaries() const { return Element().GetRectInLocalPos(); }
    virtual void DetectAndAdjustForEdges(vec2& offset, Edge& vertical, Edge& horizontal);
    virtual void ScrollLogic(vec2& offset, Edge vertical, Edge horizontal);
    virtual void Scrolling() {}

    void SetScrollOffset(vec2 offset);
    void SetElementVisibility(UIElement& element, bool isVisible);
    void SetAllCellsAsInvisible();

    vec2 speed{0}, totalContentSize{0};
    bool isDragging = false;

private:
    void OnDrag();
    void OnReleaseAtPos(vec2 position);
    void OnScroll(float delta);
    void OnPressCancelled();
    void UIElementSizeChanged();
    void KeepPlace();

    std::vector<UIElement*> Cells() const;
    bool ElementIsVisible(const UIElement& element) const;
    void ElementVisibilityChanged(const Handle<UIElement>& element, bool isInside);
    SceneObject* ContentAt(vec2 pixels) const;
    void SetScrollInternal(vec2 target, bool isJump);
    vec2 OnAxis(vec2 value) const;  // the part of the value that counts on the scroll axis
    // The end beyond which the content lies; none while it fills the panel, and where it doesn't scroll.
    Edge VerticalEdge() const;
    Edge HorizontalEdge() const;
    vec2 OffsetWithinEnds() const;
    void FollowFinger(vec2& offset, Edge vertical, Edge horizontal);
    Routine ScrollWithAnimation(vec2 start, vec2 target, float duration, Curve curve);

    Handle<SceneObject> scrollRoot;
    vec2 scrollOffset{0};
    vec2 sizeOfOffset{0};  // the panel's, when the offset was set
    std::unique_ptr<Overlap2DChecker<Handle<UIElement>>> checker;
    std::shared_ptr<Fiber> scrollAnimation = std::make_shared<Fiber>();

    bool canDrag = true;
    Handle<SceneObject> pressedContent;
    vec2 pressedAt{0};  // in pixels
    int pressedInFrame = 0;
    float pressedFor = 0;  // in 1/60 second
    vec2 lastPosition{0};  // where the finger was in the panel
    // The place of the finger and the offset when the content was last within its ends.
    vec2 guardedPosition{0}, guardedOffset{0};
    float wheelSpeed = 0;
};
