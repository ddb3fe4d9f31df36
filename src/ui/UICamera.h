#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/BoxCollider.h"

// The way of the player's fingers and keys to the objects of the screens. One stands beside each view's camera; only
// the topmost reads the input, and looks for the object under a pointer from the top camera down. Objects hear of it by
// messages:
//
//   OnPress(bool)  OnDrag(vec2)  OnHeld(bool)  OnReleaseAtPos(vec2)  OnClick  OnDoubleClick  OnDrop(object)
//   OnPressCancelled OnHover(bool)  OnSelect(bool)  OnScroll(float)  OnInput(text)  OnKey(Key)
class UICamera : public Component {
public:
    static void Describe(Description<UICamera>& type);

    // Switches all input off. It must be enabled again as often as it was disabled, so do that in an exit handler if a
    // routine disables it.
    static void DisableInput();
    static void EnableInput();
    static bool InputDisabled();

    // The camera whose objects a layer holds, and the one that reads the input.
    static UICamera* FindCameraForLayer(int layer);
    static UICamera* TopCamera();
    static std::vector<UICamera*> AllCameras();  // the topmost first

    static SceneObject* SelectedObject();
    static void SetSelectedObject(SceneObject* object);
    static SceneObject* HoveredObject();

    // What a message is about, while it is delivered.
    enum class ClickNotification { None, Always, BasedOnDelta };
    struct Pointer {
        vec2 position{0}, delta{0}, totalDelta{0};
        Handle<Camera> pressedCamera;
        Handle<SceneObject> current, pressed;
        double clickTime = -1;
        ClickNotification clickNotification = ClickNotification::Always;
    };
    static Camera* CurrentCamera();
    static Pointer* CurrentTouch();
    static int CurrentTouchId();
    // The place of the last pointer in the world of the camera that delivered its event. Nothing before the first
    // event.
    static std::optional<vec3> PointerInWorld();

    Camera& CachedCamera() const;
    // The object that the ray meets behind this one, on the layers of this camera.
    SceneObject* RaycastPastObject(const Ray& ray, const SceneObject& object) const;

    // Passes a press on from one object to another, which gets all further messages about it.
    static void HandOnPress(SceneObject& from, SceneObject& to);

    // Ends what is pressed and selected, as if it had never been touched.
    static void LetGo();

    static void ResetState();

    bool useMouse = true, useTouch = true, useKeyboard = true, useController = true;
    bool blockOtherCameras = false;
    std::uint64_t eventReceiverMask = ~std::uint64_t{0};
    float mouseClickThreshold = 10, touchClickThreshold = 40;

protected:
    void Created() override;
    void Destroyed() override;
    void ApplicationFocused(bool isFocused) override;

private:
    struct State;
    static State& Shared();
    static SceneObject* Raycast(vec2 position);

    void ReadInput();
    void ProcessMouse();
    void ProcessTouches();
    void ProcessOthers();
    void ProcessTouch(bool isPressed, bool isReleased);
    static void CancelLostPresses();
    static void CancelPress(Pointer& pointer);

    Subscription input;
};
