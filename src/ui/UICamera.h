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

    // Holds all input off, as often as it is enabled again. Whoever disables it in a routine enables it in an exit
    // handler.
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
    // Where the last pointer was, in the world of the camera that delivered its event. Nothing before the first event.
    static std::optional<vec3> PointerInWorld();

    Camera& CachedCamera() const;
    // The object behind another one, on this camera's layers.
    SceneObject* RaycastPastObject(const Ray& ray, const SceneObject& object) const;

    // What is pressed on one object goes on as a press of another one, which hears of all that follows.
    static void HandOnPress(SceneObject& from, SceneObject& to);

    static void ResetState();

    bool useMouse = true, useTouch = true, useKeyboard = true, useController = true;
    bool blockOtherCameras = false;
    std::uint64_t eventReceiverMask = ~std::uint64_t{0};
    float mouseClickThreshold = 10, touchClickThreshold = 40;

protected:
    void Created() override;
    void Destroyed() override;
    void Update() override;

private:
    struct State;
    static State& Shared();
    static SceneObject* Raycast(vec2 position);

    void ProcessMouse();
    void ProcessTouches();
    void ProcessOthers();
    void ProcessTouch(bool isPressed, bool isReleased);
    static void CancelLostPresses();
};
