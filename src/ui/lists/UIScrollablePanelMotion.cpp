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
constexpr float rollingSpeed = 1;    // a finger that stops a list that rolls faster doesn't click

// Speeds, and what they lose, are those of 1/60 second, so that a list rolls as far on a slow computer. This tells how
// far one leads in this frame while it falls, as a multiple of it.
float RolledFrames(float damping) {
    return damping < 1 ? (1 - std::pow(damping, Time::FramesPassed())) / (1 - damping) : Time::FramesPassed();
}

// The speed rises at once and falls by and by, so that at the end of a drag it is that of the finger's last sweep.
float SmoothDragSpeed(float before, float now) {
    if (before > 0 ? now > before : now < before) return now;
    if (before == 0 && Time::FramesPassed() > 1.5f) return now;  // a flick has few long frames
    return before + (now - before) * (1 - std::pow(0.8f, Time::FramesPassed()));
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
    pressedInFrame = Time::FrameCount();
    pressedFor = -Time::FramesPassed() / 2;  // the finger came at some moment of this frame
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
    // Of a quick flick only the beginning and the end were seen, and it has no speed yet.
    const bool isQuick = Time::FrameCount() - pressedInFrame <= 2;
    const Camera* camera = ViewCamera();
    if (isDragging && isQuick && camera && glm::length(OnAxis(position - pressedAt)) > dragThreshold) {
        const vec2 from = Element().ScreenToContainerCoords(pressedAt, *camera),
                   to = Element().ScreenToContainerCoords(position, *camera);
        speed = OnAxis(to - from) / (pressedFor + Time::FramesPassed() / 2);
    }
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
    if (!isMouseScrollable || !canDrag) return;
    isDragging = false;
    scrollAnimation->Terminate();
    // Of several turns in a long frame each takes the place of the one before, as in short frames.
    const float most = std::max(Input::LargestTurn(), std::abs(delta) / std::max(1.0f, Time::FramesPassed()));
    wheelSpeed = mouseScrollSpeed * std::clamp(delta, -most, most);
}

// ---- Each frame

void UIScrollablePanel::OnUpdate() {
    pressedFor += Time::FramesPassed();
    vec2 offset = scrollOffset;
    Edge vertical, horizontal;
    DetectAndAdjustForEdges(offset, vertical, horizontal);
    ScrollLogic(offset, vertical, horizontal);
    if (AlmostEqual(offset, scrollOffset)) return;
    SetScrollOffset(offset);
    // In a long frame a list would roll far beyond its end.
    const bool mayLeap = Time::FramesPassed() > 2 && !isDragging && !vertical && !horizontal;
    if (const vec2 within = mayLeap ? OffsetWithinEnds() : scrollOffset; within != scrollOffset) {
        SetScrollOffset(within);
        speed *= std::pow(edgeDamping, Time::FramesPassed());
        wheelSpeed = 0;
    }
    UpdateCellVisibility(false);
    Scrolling();
}

void UIScrollablePanel::DetectAndAdjustForEdges(vec2& offset, Edge& vertical, Edge& horizontal) {
    vertical = VerticalEdge();
    horizontal = HorizontalEdge();
    const float part = std::min(1.0f, Time::Delta() * edgeSeekSpeed);
    if (vertical) {
        offset.y += (*vertical - offset.y) * part;
        speed.y *= std::pow(edgeDamping, Time::FramesPassed());
    }
    if (horizontal) {
        offset.x += (*horizontal - offset.x) * part;
        speed.x *= std::pow(edgeDamping, Time::FramesPassed());
    }
}

void UIScrollablePanel::ScrollLogic(vec2& offset, Edge vertical, Edge horizontal) {
    if (isDragging) {
        FollowFinger(offset, vertical, horizontal);
    } else if (std::abs(wheelSpeed) > 0.001f) {
        const vec2 turned = OnAxis(vec2(wheelSpeed));
        speed = {SmoothDragSpeed(speed.x, turned.x), SmoothDragSpeed(speed.y, turned.y)};
        offset += turned * RolledFrames(damping);
        wheelSpeed *= std::pow(damping, Time::FramesPassed());
    } else {
        offset += speed * RolledFrames(damping);
        speed *= std::pow(damping, Time::FramesPassed());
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
    speed = {SmoothDragSpeed(speed.x, moved.x / Time::FramesPassed()),
             SmoothDragSpeed(speed.y, moved.y / Time::FramesPassed())};
    offset += moved;
    // Beyond its ends the content follows the finger only in part.
    const vec2 stretched = guardedOffset + (position - guardedPosition) * edgeElasticity;
    if (vertical) offset.y = stretched.y;
    if (horizontal) offset.x = stretched.x;
    if (vertical || horizontal) return;
    guardedPosition = position;
    guardedOffset = offset;
}
