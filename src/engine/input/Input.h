#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Vectors.h"

// Keys that the game asks for. Escape is the back key.
enum class Key : int {
    None,
    Escape,
    Return,
    Space,
    Backspace,
    Delete,
    Tab,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    W,
    A,
    S,
    D,
    C,
    V,
    X,
    Y,
    Z,
    F11,
    Controller0,
    Controller1
};

// What somebody who writes does, one after another: text, or a key, which repeats while it is held.
struct Stroke {
    struct Modifiers {
        bool shift = false, control = false;
    };
    std::string text;
    Key key = Key::None;
    Modifiers with;
    bool isRepeated = false;
};

struct Touch {
    enum class Phase { Began, Moved, Stationary, Ended, Cancelled };
    int id = 0;
    Phase phase = Phase::Began;
    vec2 position{0};
};

// What the player does, as it stood when the frame began. Positions are in pixels from the lower left corner of the
// window. The first finger is the mouse too: button 0.
namespace Input {

vec2 PointerPosition();
bool IsHeld(int button);
bool WentDown(int button);
bool WentUp(int button);

const std::vector<Touch>& Touches();
bool IsTouched();

bool IsHeld(Key key);
bool WentDown(Key key);
bool WentUp(Key key);
bool AnythingWentDown();

std::string_view TypedText();  // in this frame, UTF-8
float Wheel();
float LargestTurn();  // of those that the wheel adds up; fingers on a touchpad turn it by fractions
float Horizontal();   // arrow keys and controller, -1 to 1
float Vertical();

// For the window, scripts and tests: what has happened since the last frame.
void MovePointer(vec2 position);
void Press(int button);
void Release(int button);
void ForgetButtons();                              // none is held any more, and none was released
void Press(Key key, Stroke::Modifiers with = {});  // again and again while it is held
void Release(Key key);
void Type(std::string_view text, bool isBeforeLastKey = false);
void Turn(float wheel);
void MoveTouch(Touch touch);
// Makes it the state of the new frame.
void NextFrame();
void Reset();

}  // namespace Input
