#pragma once

#include <functional>
#include <span>

#include "base/Curve.h"
#include "boot/LifecycleBroadcasting.h"
#include "map/SideMapButtons.h"

// Holds the buttons at both sides of the map: stacks them from the top down, and lets them slide in and out as they
// want to be seen or not.
class SideButtonsArea final : public LifecycleBroadcaster {
public:
    using VisibilityCheck = std::function<bool(const std::any& data)>;
    static void Describe(Description<SideButtonsArea>& type);

    void Init();  // begins to ask them

    // Takes a button over. One that the area has already is only asked again whether it is shown.
    void InitButton(SceneObject& button, SideMapButton::AreaSide side, vec2 size, VisibilityCheck check,
                    std::any data = {});
    void InitButton(SideMapButton& button);
    void Destroy(SceneObject& button, bool isAnimated, Callback onDestroyed = {});

    // Shows or hides a button by hand. One that is ticking is asked again within a second, and may change back.
    void Show(SceneObject& button, bool isAnimated, bool isTicking);
    void Hide(SceneObject& button, bool isAnimated, bool isTicking);
    void SetTicking(SceneObject& button, bool isTicking);
    void AnimateAllButtonsIn();
    void AnimateAllButtonsOut();

    bool IsButtonVisible(const SideMapButton& button) const;  // whether the button wants to be shown
    template <class T>
    T* FindButton() const {
        for (const auto& place : places) {
            if (T* found = place && place->object ? place->object->Get<T>() : nullptr) return found;
        }
        return nullptr;
    }
    template <class T>
    bool IsButtonVisible() const {
        const T* button = FindButton<T>();
        return button && IsButtonVisible(*button);
    }

protected:
    void Started() override;
    void Destroyed() override;

private:
    struct ButtonData {
        Handle<SceneObject> object;
        SideMapButton::AreaSide side;
        vec2 size;
        VisibilityCheck check;
        std::any data;
        bool isTicking = true;
        vec3 place{0};  // where it rests
        std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();

        bool IsShown() const { return object && object->IsActiveSelf(); }
    };

    ButtonData* Find(const SceneObject& button) const;
    void Remove(const ButtonData& data);
    void Layout();
    static bool Stack(std::span<ButtonData* const> ordered, vec2 room, float scale);
    static bool WantsToBeShown(ButtonData& data);
    void SetShown(ButtonData& data, bool isShown, bool isAnimated, Callback onHidden = {});
    void FinishHiding(ButtonData& data, const Callback& onHidden);
    vec3 OutOfSight(const ButtonData& data) const;
    Routine Slide(const ButtonData& data, vec3 from, vec3 to) const;
    Routine SlideIn(ButtonData* data);
    Routine SlideOut(ButtonData* data, Callback onOut);
    Routine UpdateButtonsState();

    float animTime = 0.3f;
    Curve animCurve;
    // The buttons in the order in which they are stacked. A new button takes the place that became free last.
    std::vector<std::unique_ptr<ButtonData>> places;
    std::vector<std::size_t> freePlaces;
    std::shared_ptr<Fiber> updateButtonsFiber = std::make_shared<Fiber>();
    Subscription screenChanged;
};
