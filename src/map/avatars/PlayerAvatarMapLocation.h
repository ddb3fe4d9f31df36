#pragma once

#include "map/SagaAvatarController.h"
#include "ui/UIScrollablePanel.h"

// When the player's face has scrolled out of sight, a copy of it comes to the edge of the screen. A tap on it leads
// back.
class PlayerAvatarMapLocation final : public Component {
public:
    static void Describe(Description<PlayerAvatarMapLocation>& type);

    void Initialize(SagaAvatarController& avatars, UIScrollablePanel& panel);
    Event<float> scrollStarted;  // how far
    Event<> scrollEnded;

protected:
    void Update() override;
    void Disabled() override;

private:
    void AvatarsChanged();
    void AvatarClicked();
    void SetVisible(bool visible);
    Routine AnimateIn();
    Routine AnimateOut();
    Routine LeaveSideways();
    Routine ScrollToAvatar();
    void Place(vec2 world);

    float topMargin = 10, bottomMargin = 110, heightOfAvatar = 40, movementDuration = 0.75f;
    Handle<SceneObject> animateInTarget, animateOutTarget;
    Curve movementCurve;

    SagaAvatarController* controller = nullptr;
    Handle<UIScrollablePanel> scrollPanel;
    Handle<MapAvatar> avatarOnHud, avatarOnMap;
    float secondsOut = 0;
    bool isVisible = false, isAnimatedIn = false;
    Fiber animationFiber{*this}, focusFiber{*this};
    Subscription changed;
};
