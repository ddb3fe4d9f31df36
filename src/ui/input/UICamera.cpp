#include "ui/UICamera.h"

#include <algorithm>
#include <array>
#include <map>

#include "engine/app/Screen.h"
#include "engine/app/Time.h"
#include "engine/device/NativeAlert.h"
#include "engine/render/ClipArea.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "ui/SafeArea.h"

struct UICamera::State {
    int disableCount = 0;
    bool wasDisabled = false;
    std::vector<UICamera*> cameras;
    Handle<Camera> currentCamera;
    Pointer* currentTouch = nullptr;
    int currentTouchId = -1;
    vec2 lastPosition{0};
    bool hasEvent = false;
    std::array<Pointer, 3> mouse;
    std::map<int, Pointer> fingers;
    Pointer controller;
    Handle<SceneObject> selected, hovered;
};

UICamera::State& UICamera::Shared() {
    static State state;
    return state;
}

void UICamera::Describe(Description<UICamera>& type) {
    type.Extends<Component>()
        .Field("useMouse", &UICamera::useMouse)
        .Field("useTouch", &UICamera::useTouch)
        .Field("useKeyboard", &UICamera::useKeyboard)
        .Field("useController", &UICamera::useController)
        .Field("BlockOtherCameras", &UICamera::blockOtherCameras)
        .Field("eventReceiverMask", &UICamera::eventReceiverMask)
        .Field("mouseClickThreshold", &UICamera::mouseClickThreshold)
        .Field("touchClickThreshold", &UICamera::touchClickThreshold);
}

void UICamera::ResetState() {
    auto cameras = std::move(Shared().cameras);
    Shared() = State();
    Shared().cameras = std::move(cameras);
}

Camera& UICamera::CachedCamera() const { return Owner().Need<Camera>(); }

void UICamera::Created() {
    Shared().cameras.push_back(this);
    if (eventReceiverMask == ~std::uint64_t{0}) eventReceiverMask = CachedCamera().cullingMask;
    // Only one reads the input, even if that brings another one to the top.
    input = Scene::Current().input.Subscribe([this] {
        UICamera* const top = this == Shared().cameras.front() ? TopCamera() : nullptr;
        if (top) top->ReadInput();
    });
}
void UICamera::Destroyed() { std::erase(Shared().cameras, this); }

void UICamera::DisableInput() {
    ++Shared().disableCount;
    SetSelectedObject(nullptr);
}
void UICamera::EnableInput() { Shared().disableCount = std::max(0, Shared().disableCount - 1); }
bool UICamera::InputDisabled() { return Shared().disableCount > 0 || NativeAlert::IsShown(); }

std::vector<UICamera*> UICamera::AllCameras() {
    auto cameras = Shared().cameras;
    std::ranges::stable_sort(cameras, std::greater(),
                             [](const UICamera* camera) { return camera->CachedCamera().depth; });
    return cameras;
}

UICamera* UICamera::FindCameraForLayer(int layer) {
    for (UICamera* camera : AllCameras()) {
        if (camera->eventReceiverMask >> layer & 1) return camera;
    }
    return nullptr;
}

UICamera* UICamera::TopCamera() {
    for (UICamera* camera : AllCameras()) {
        if (camera->IsActive()) return camera;
    }
    return nullptr;
}

SceneObject* UICamera::SelectedObject() { return Shared().selected.Get(); }
SceneObject* UICamera::HoveredObject() { return Shared().hovered.Get(); }
Camera* UICamera::CurrentCamera() { return Shared().currentCamera.Get(); }
UICamera::Pointer* UICamera::CurrentTouch() { return Shared().currentTouch; }
int UICamera::CurrentTouchId() { return Shared().currentTouchId; }

std::optional<vec3> UICamera::PointerInWorld() {
    const State& state = Shared();
    if (!state.hasEvent || !state.currentCamera) return std::nullopt;
    return state.currentCamera->ScreenToWorld(state.lastPosition);
}

void UICamera::SetSelectedObject(SceneObject* object) {
    State& state = Shared();
    if (state.selected.Get() == object) return;
    const auto tell = [&state](SceneObject& receiver, bool isSelected) {
        if (UICamera* camera = FindCameraForLayer(receiver.Layer())) state.currentCamera = &camera->CachedCamera();
        receiver.Send("OnSelect", isSelected);
    };
    const Handle<SceneObject> before = std::exchange(state.selected, Handle<SceneObject>(object));
    CancelPress(state.controller);  // whose keys will be released over another object, or over none
    if (before) tell(*before, false);
    if (state.selected) tell(*state.selected, true);
}

// ---- Finding what lies under a pointer

SceneObject* UICamera::Raycast(vec2 position) {
    for (UICamera* camera : AllCameras()) {
        if (!camera->IsActive()) continue;
        const Camera& eye = camera->CachedCamera();
        Shared().currentCamera = const_cast<Camera*>(&eye);
        const Ray ray = eye.ScreenToRay(position);
        const vec3 place = eye.WorldToViewport(ray.origin);
        // In wide windows the pointer can also reach what lies beside the screen.
        const float beside = eye.target ? 0 : (GetWindowInScreens().x - 1) / 2;
        const bool isInside = place.x >= -beside && place.x <= 1 + beside && place.y >= 0 && place.y <= 1;
        if (isInside) {
            for (const Physics::Hit& hit : Physics::RaycastAll(ray.origin, ray.direction, eye.farPlane - eye.nearPlane,
                                                               camera->eventReceiverMask)) {
                SceneObject& object = hit.collider->Owner();
                const ClipArea* clip = ClipArea::Above(object);
                const bool isCutOff = clip && !clip->Shows(ray.origin + ray.direction * hit.distance);
                if (!isCutOff && !Renderer::IsHidden(object)) return &object;
            }
        }
        if (camera->blockOtherCameras) return nullptr;
    }
    return nullptr;
}

SceneObject* UICamera::RaycastPastObject(const Ray& ray, const SceneObject& object) const {
    const auto hits = Physics::RaycastAll(ray.origin, ray.direction, CachedCamera().farPlane - CachedCamera().nearPlane,
                                          eventReceiverMask);
    const auto found =
        std::ranges::find_if(hits, [&](const Physics::Hit& hit) { return &hit.collider->Owner() == &object; });
    return found == hits.end() || found + 1 == hits.end() ? nullptr : &(found + 1)->collider->Owner();
}

// ---- Reading the input, once a frame

void UICamera::ReadInput() {
    State& state = Shared();
    if (InputDisabled()) {
        state.wasDisabled = true;
        return;
    }
    if (std::exchange(state.wasDisabled, false)) CancelLostPresses();
    if (useMouse) ProcessMouse();
    if (useTouch) ProcessTouches();
    if (state.selected) {
        if (useKeyboard && Input::WentDown(Key::Escape)) SetSelectedObject(nullptr);
    }
    if (state.selected) {
        std::string text(Input::TypedText());
        if (useKeyboard && (Input::WentDown(Key::Backspace) || Input::WentDown(Key::Delete))) text += '\b';
        if (!text.empty()) state.selected->Send("OnInput", text);
        if (state.selected) ProcessOthers();
    }
    if (useMouse && state.hovered && Input::Wheel() != 0) state.hovered->Send("OnScroll", Input::Wheel());
}

// A finger that was lifted while the input was off has sent no event. What it pressed must not stay pressed for ever.
void UICamera::CancelLostPresses() {
    for (int button = 0; button < 3; ++button) {
        Pointer& pointer = Shared().mouse[static_cast<std::size_t>(button)];
        if (!Input::IsHeld(button)) CancelPress(pointer);
    }
}

void UICamera::CancelPress(Pointer& pointer) {
    if (const Handle<SceneObject> pressed = std::exchange(pointer.pressed, nullptr)) pressed->Send("OnPressCancelled");
}

void UICamera::LetGo() {
    for (Pointer& pointer : Shared().mouse) CancelPress(pointer);
    SetSelectedObject(nullptr);
}

// A button that is released over another window may never be heard of. So the player lets go of everything when he goes
// there.
void UICamera::ApplicationFocused(bool isFocused) {
    if (isFocused) return;
    LetGo();
    Input::ForgetButtons();
}

void UICamera::HandOnPress(SceneObject& from, SceneObject& to) {
    State& state = Shared();
    const auto handOn = [&](Pointer& pointer) {
        if (pointer.pressed != &from) return;
        pointer.pressed = &to;
        if (pointer.pressedCamera) state.currentCamera = pointer.pressedCamera;
        from.Send("OnPressCancelled");
        to.Send("OnPress", true);
    };
    for (Pointer& pointer : state.mouse) handOn(pointer);
    for (auto& [id, pointer] : state.fingers) handOn(pointer);
}

void UICamera::ProcessMouse() {
    State& state = Shared();
    Pointer& first = state.mouse[0];
    first.position = Input::PointerPosition();
    first.delta = first.position - state.lastPosition;
    const bool hasMoved = glm::dot(first.delta, first.delta) >= 1e-10f;
    state.lastPosition = first.position;
    const bool isAnyHeld = Input::IsHeld(0) || Input::IsHeld(1) || Input::IsHeld(2);
    if (hasMoved || isAnyHeld || Input::WentUp(0) || Input::WentUp(1) || Input::WentUp(2) ||
        Time::FrameCount() % 3 == 0)
        first.current = Raycast(first.position);
    for (std::size_t button = 1; button < 3; ++button) {
        state.mouse[button].position = first.position;
        state.mouse[button].delta = first.delta;
        state.mouse[button].current = first.current;
    }
    if (!isAnyHeld && state.hovered != first.current) {
        const Handle<SceneObject> before = std::exchange(state.hovered, first.current);
        if (before) before->Send("OnHover", false);
        if (state.hovered) state.hovered->Send("OnHover", true);
    }
    for (int button = 0; button < 3; ++button) {
        // While the first button holds something, another one would shoot what it aims, or click what it has pressed.
        const bool isFree = button == 0 || !state.mouse[0].pressed;
        const bool isPressed = isFree && Input::WentDown(button), isReleased = Input::WentUp(button);
        Pointer& pointer = state.mouse[static_cast<std::size_t>(button)];
        state.currentTouch = &pointer;
        state.currentTouchId = -1 - button;
        if (isPressed)
            pointer.pressedCamera = state.currentCamera;
        else if (pointer.pressed)
            state.currentCamera = pointer.pressedCamera;
        if (isPressed || isReleased || pointer.pressed) ProcessTouch(isPressed, isReleased);
    }
    state.currentTouch = nullptr;
}

void UICamera::ProcessTouches() {
    State& state = Shared();
    for (const Touch& touch : std::vector<Touch>(Input::Touches())) {
        Pointer& pointer = state.fingers[touch.id];
        const bool isPressed = touch.phase == Touch::Phase::Began;
        const bool isReleased = touch.phase == Touch::Phase::Ended || touch.phase == Touch::Phase::Cancelled;
        pointer.delta = isPressed ? vec2(0) : touch.position - pointer.position;
        pointer.position = state.lastPosition = touch.position;
        pointer.current = Raycast(touch.position);
        state.currentTouch = &pointer;
        state.currentTouchId = touch.id;
        if (isPressed)
            pointer.pressedCamera = state.currentCamera;
        else if (pointer.pressed)
            state.currentCamera = pointer.pressedCamera;
        ProcessTouch(isPressed, isReleased);
        state.currentTouch = nullptr;
        if (isReleased) state.fingers.erase(touch.id);
    }
}

// Keys and the controller act on the selected object.
void UICamera::ProcessOthers() {
    State& state = Shared();
    state.currentTouchId = -100;
    state.currentTouch = &state.controller;
    const auto changed = [this](bool (*change)(Key)) {
        return (useKeyboard && (change(Key::Return) || change(Key::Space))) ||
               (useController && change(Key::Controller0));
    };
    const bool isDown = changed(Input::WentDown), isUp = changed(Input::WentUp);
    if (isDown || isUp) {
        state.controller.current = state.selected;
        ProcessTouch(isDown, isUp);
    }
    const std::pair<Key, Key> directions[] = {
        {Key::Up, Key::W}, {Key::Down, Key::S}, {Key::Right, Key::D}, {Key::Left, Key::A}, {Key::Tab, Key::Tab}};
    for (const auto& [key, other] : directions) {
        if (useKeyboard && state.selected && (Input::WentDown(key) || Input::WentDown(other)))
            state.selected->Send("OnKey", key);
    }
    if (useController && state.selected && Input::WentUp(Key::Controller1)) state.selected->Send("OnKey", Key::Escape);
    state.currentTouch = nullptr;
}

void UICamera::ProcessTouch(bool isPressed, bool isReleased) {
    State& state = Shared();
    state.hasEvent = true;
    Pointer& pointer = *state.currentTouch;
    if (isPressed) {
        pointer.pressed = pointer.current;
        pointer.clickNotification = ClickNotification::Always;
        pointer.totalDelta = vec2(0);
        if (pointer.pressed) pointer.pressed->Send("OnPress", true);
        if (pointer.pressed != state.selected) SetSelectedObject(nullptr);
    } else if (pointer.pressed && pointer.delta != vec2(0)) {
        pointer.totalDelta += pointer.delta;
        const bool wasNone = pointer.clickNotification == ClickNotification::None;
        pointer.pressed->Send("OnDrag", pointer.delta);
        if (pointer.pressed) pointer.pressed->Send("OnHeld", pointer.current == pointer.pressed);
        const float threshold = state.currentTouchId == -1
                                    ? mouseClickThreshold
                                    : std::max(touchClickThreshold, 0.1f * static_cast<float>(Screen::Height()));
        const bool isTooFar =
            pointer.clickNotification == ClickNotification::BasedOnDelta && glm::length(pointer.totalDelta) > threshold;
        if (wasNone || isTooFar) pointer.clickNotification = ClickNotification::None;
    }
    if (!isReleased) return;

    const Handle<SceneObject> pressed = std::exchange(pointer.pressed, nullptr);
    if (!pressed) return;
    pressed->Send("OnPress", false);
    if (pressed) pressed->Send("OnReleaseAtPos", pointer.position);
    if (!pressed) return;
    if (pointer.current != pressed) {
        if (pointer.current) pointer.current->Send("OnDrop", pressed);
        return;
    }
    if (state.selected != pressed) {
        state.selected = pressed;
        pressed->Send("OnSelect", true);
    }
    if (!pressed || pointer.clickNotification == ClickNotification::None) return;
    const double now = Time::RealTime();
    pressed->Send("OnClick");
    if (pressed && pointer.clickTime >= 0 && pointer.clickTime + 0.25 > now) pressed->Send("OnDoubleClick");
    pointer.clickTime = now;
}
