#pragma once

#include <any>
#include <string>

#include "base/Curve.h"
#include "base/Event.h"
#include "engine/scene/MethodReference.h"
#include "ui/UIEvent.h"

class UIButton;

// Turns what a finger does on its collider into one message to its receiver.
class UIButton : public Component {
public:
    enum class ClickType : int { Click = 0, Press = 1, Hold = 2 };  // Hold fires again and again

    static void Describe(Description<UIButton>& type);

    Event<UIButton&> pressedDown, buttonReleased, clicked;

    void FireEvent();
    // The message that a button sent last: it tells what closed a view.
    static const std::string& LastActivatedMethod();

    MethodReference receiver;
    std::any payload;
    int payloadAsInt = -1;  // used when it is 0 or more
    bool clickOnEscapeKey = false;
    ClickType clickType = ClickType::Click;
    Curve pressSpeedCurve;  // events a second, by the seconds held

protected:
    void Update() override;
    void Disabled() override { OnPressCancelled(); }

private:
    void OnPress(bool isDown);
    void OnHeld(bool isOver);
    void OnClick();
    void OnPressCancelled();

    bool isPressed = false, isOnButton = false, wasHeld = false;
    double pressTime = 0;
    float timeSinceFired = 0;
};
