// How a finger or the wheel moves the content, and how it rolls on.
#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "ui/UICamera.h"
#include "ui/UIScrollablePanel.h"
#include "ui/UIViewLayer.h"

namespace {

constexpr float dragThreshold = 15;  // pixels; what moves less is a tap
constexpr float rollingSpeed = 1;    // units a frame; a finger that stops a list that rolls faster doesn't click

// The speed rises at once and falls by and by, so that at the end of a drag it is that of the finger's last sweep.
float SmoothDragSpeed(float before, float now) {
    if (before > 0 ? now > before : now < before) return now;
    return before + (now - before) * 0.2f;
}

}  // namespace

// ---- The finger

Camera* UIScrollablePanel::ViewCamera() const { return UIViewLayer::CameraOf(Owner()); }

// Objects behind the panel that don't belong to its content can't be reached through it.
SceneObject* UIScrollablePanel::ContentAt(vec2 pixels) const {
    const UICamera* camera = UICamera::FindCameraForLayer(Owner().Layer());
    if (!camera || !scrollRoot) return nullptr;
    const Ray ray = camera->CachedCamera().ScreenToRay(pixels);
    SceneObject* hit = camera->RaycastPastObject(ray, Owner());
    while (hit && !hit->IsBelow(*scrollRoot)) hit = camera->RaycastPastObject(ray, *hit);
    return hit;
}

void UIScrollablePanel::OnPress(bool isDown) {
    if (!isDown) {
        if (pressedContent) pressedContent->Send("OnPress", false);
        return;
    }
    pressedAt = Input::PointerPosition();
    if (isDragging) return;
    // What the wheel has moved comes to rest by itself, and whoever clicks means what he sees.
    const bool isRolling = wheelSpeed == 0 && glm::length(speed) >= rollingSpeed;
    speed = vec2(0);
    wheelSpeed = 0;
    pressedContent = isRolling ? nullptr : ContentAt(pressedAt);
    if (pressedContent) pressedContent->Send("OnPress", true);
}

void UIScrollablePanel::OnDrag() {
    const Camera* camera = ViewCamera();
    if (!canDrag || isDragging || !camera || glm::length(Input::PointerPosition() - pressedAt) <= dragThreshold) return;
    isDragging = true;
    wheelSpeed = 0;
    speed = vec2(0);
    lastPosition = guardedPosition = Element().ScreenToContainerCoords(Input::PointerPosition(), *camera);
    guardedOffset = scrollOffset;
    scrollAnimation->Terminate();
    if (const Handle<SceneObject> content = std::exchange(pressedContent, nullptr)) content->Send("OnPress", false);
}

void UIScrollablePanel::OnReleaseAtPos(vec2 position) {
    isDragging = false;
    // Only what the finger has touched first: another row may lie there by now.
    const Handle<SceneObject> content = std::exchange(pressedContent, nullptr);
    if (!content || ContentAt(position) != content || glm::length(speed) >= 0.01f) return;
    content->Send("OnClick");
    if (content) onContentClicked.Raise(*content);
}

// The finger was lifted without a release event.
void UIScrollablePanel::OnPressCancelled() {
    isDragging = false;
    if (const Handle<SceneObject> content = std::exchange(pressedContent, nullptr)) content->Send("OnPressCancelled");
}

void UIScrollablePanel::OnScroll(float delta) {
    if (!isMouseScrollable) return;
    isDragging = false;
    wheelSpeed = mouseScrollSpeed * delta;
}

// ---- Each frame

void UIScrollablePanel::OnUpdate() {
    vec2 offset = scrollOffset;
    Edge vertical, horizontal;
    DetectAndAdjustForEdges(offset, vertical, horizontal);
    ScrollLogic(offset, vertical, horizontal);
    if (AlmostEqual(offset, scrollOffset)) return;
    SetScrollOffset(offset);
    UpdateCellVisibility(false);
    Scrolling();
}

void UIScrollablePanel::DetectAndAdjustForEdges(vec2& offset, Edge& vertical, Edge& horizontal) {
    if (scrollAxis != ScrollAxis::Horizontal) vertical = VerticalEdge();
    if (scrollAxis != ScrollAxis::Vertical) horizontal = HorizontalEdge();
    const float part = std::min(1.0f, Time::Delta() * edgeSeekSpeed);
    if (vertical) {
        offset.y += (*vertical - offset.y) * part;
        speed.y *= edgeDamping;
    }
    if (horizontal) {
        offset.x += (*horizontal - offset.x) * part;
        speed.x *= edgeDamping;
    }
}

void UIScrollablePanel::ScrollLogic(vec2& offset, Edge vertical, Edge horizontal) {
    if (isDragging) {
        FollowFinger(offset, vertical, horizontal);
    } else if (std::abs(wheelSpeed) > 0.001f) {
        const vec2 turned = OnAxis(vec2(wheelSpeed));
        speed = {SmoothDragSpeed(speed.x, turned.x), SmoothDragSpeed(speed.y, turned.y)};
        offset += turned;
        wheelSpeed *= damping;
    } else {
        offset += speed;
        speed *= damping;
    }
}

void UIScrollablePanel::FollowFinger(vec2& offset, Edge vertical, Edge horizontal) {
    const Camera* camera = ViewCamera();
    // While the input is off the finger doesn't count, and it may have been lifted.
    if (!camera || UICamera::InputDisabled()) {
        isDragging = false;
        return;
    }
    const vec2 position = Element().ScreenToContainerCoords(Input::PointerPosition(), *camera);
    const vec2 moved = OnAxis(position - lastPosition);
    lastPosition = position;
    speed = {SmoothDragSpeed(speed.x, moved.x), SmoothDragSpeed(speed.y, moved.y)};
    offset += moved;
    // Beyond its ends the content follows the finger only in part.
    const vec2 stretched = guardedOffset + (position - guardedPosition) * edgeElasticity;
    if (vertical) offset.y = stretched.y;
    if (horizontal) offset.x = stretched.x;
    if (vertical || horizontal) return;
    guardedPosition = position;
    guardedOffset = offset;
}
