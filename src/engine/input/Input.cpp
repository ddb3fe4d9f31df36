#include "engine/input/Input.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <optional>
#include <span>
#include <utility>

#include "engine/input/ScreenKeyboard.h"

namespace {

constexpr int buttonCount = 3, keyCount = static_cast<int>(Key::Controller1) + 1;

// A press and a release between two frames are both seen: down in one frame, up in the next.
struct Switch {
    bool isHeld = false, wentDown = false, wentUp = false;
    std::deque<vec2> turns;  // presses and releases that are still to come, each with the place of the pointer

    // Returns where the pointer was when the switch went down or up, if it did.
    std::optional<vec2> NextFrame() {
        wentDown = !isHeld && !turns.empty();
        wentUp = isHeld && !turns.empty();
        if (turns.empty()) return std::nullopt;
        isHeld = wentDown;
        const vec2 place = turns.front();
        turns.pop_front();
        return place;
    }

    // Whether the switch will be held after all presses and releases that are known. A press while it is held isn't
    // counted, because the release before it was lost.
    bool WillBeHeld() const { return isHeld != (turns.size() % 2 == 1); }
    void Press(vec2 pointer = {}) {
        if (!WillBeHeld()) turns.push_back(pointer);
    }
    void Release(vec2 pointer = {}) {
        if (WillBeHeld()) turns.push_back(pointer);
    }
};

struct State {
    vec2 pointer{0}, nextPointer{0};
    std::array<Switch, buttonCount> buttons;
    std::array<Switch, keyCount> keys;
    std::vector<Touch> touches, nextTouches;
    std::string text;
    std::vector<Stroke> strokes;
    float wheel = 0, nextWheel = 0, largestTurn = 0, nextLargestTurn = 0;
};

State state;

Switch& Of(Key key) { return state.keys[static_cast<std::size_t>(key)]; }
Switch& Of(int button) { return state.buttons[static_cast<std::size_t>(std::clamp(button, 0, buttonCount - 1))]; }

float Axis(Key less, Key more) { return static_cast<float>(Of(more).isHeld) - static_cast<float>(Of(less).isHeld); }

}  // namespace

vec2 Input::PointerPosition() { return state.pointer; }
bool Input::IsHeld(int button) { return Of(button).isHeld; }
bool Input::WentDown(int button) { return Of(button).wentDown; }
bool Input::WentUp(int button) { return Of(button).wentUp; }
const std::vector<Touch>& Input::Touches() { return state.touches; }
bool Input::IsTouched() { return !state.touches.empty(); }
bool Input::IsHeld(Key key) { return Of(key).isHeld; }
bool Input::WentDown(Key key) { return Of(key).wentDown; }
bool Input::WentUp(Key key) { return Of(key).wentUp; }
bool Input::AnythingWentDown() {
    return std::ranges::any_of(state.buttons, &Switch::wentDown) || std::ranges::any_of(state.keys, &Switch::wentDown);
}
std::string_view Input::TypedText() { return state.text; }
float Input::Wheel() { return state.wheel; }
float Input::LargestTurn() { return state.largestTurn; }
float Input::Horizontal() { return std::clamp(Axis(Key::Left, Key::Right) + Axis(Key::A, Key::D), -1.0f, 1.0f); }
float Input::Vertical() { return std::clamp(Axis(Key::Down, Key::Up) + Axis(Key::S, Key::W), -1.0f, 1.0f); }

void Input::MovePointer(vec2 position) { state.nextPointer = position; }
void Input::Press(int button) { Of(button).Press(state.nextPointer); }
void Input::Release(int button) { Of(button).Release(state.nextPointer); }
void Input::ForgetButtons() { state.buttons = {}; }
void Input::Press(Key key, Stroke::Modifiers with) {
    state.strokes.push_back({.key = key, .with = with, .isRepeated = Of(key).WillBeHeld()});
    Of(key).Press();
}
void Input::Release(Key key) { Of(key).Release(); }
void Input::Type(std::string_view text, bool isBeforeLastKey) {
    const bool isBefore = isBeforeLastKey && !state.strokes.empty();
    state.strokes.insert(state.strokes.end() - isBefore, {.text = std::string(text)});
}
void Input::Turn(float wheel) {
    state.nextWheel += wheel;
    state.nextLargestTurn = std::max(state.nextLargestTurn, std::abs(wheel));
}

void Input::MoveTouch(Touch touch) {
    const auto known = std::ranges::find(state.nextTouches, touch.id, &Touch::id);
    if (known == state.nextTouches.end()) return state.nextTouches.push_back(touch);
    // A finger that came down and moved between two frames is still reported as coming down.
    if (known->phase == Touch::Phase::Began && touch.phase == Touch::Phase::Moved) touch.phase = Touch::Phase::Began;
    *known = touch;
}

void Input::NextFrame() {
    state.pointer = state.nextPointer;
    // The mouse may go on before a long frame ends, but a click means what lay under it.
    for (Switch& button : state.buttons) state.pointer = button.NextFrame().value_or(state.pointer);
    for (Switch& key : state.keys) key.NextFrame();
    state.touches = state.nextTouches;
    std::erase_if(state.nextTouches, [](const Touch& touch) {
        return touch.phase == Touch::Phase::Ended || touch.phase == Touch::Phase::Cancelled;
    });
    for (Touch& touch : state.nextTouches) touch.phase = Touch::Phase::Stationary;
    state.wheel = std::exchange(state.nextWheel, 0.0f);
    state.largestTurn = std::exchange(state.nextLargestTurn, 0.0f);
    state.text.clear();
    if (ScreenKeyboard::Current()) {
        // Buttons and lists must not react to what is used for writing.
        for (Switch& key : std::span(state.keys).first(static_cast<std::size_t>(Key::Controller0)))
            key.wentDown = false;
        ScreenKeyboard::Take(state.strokes);
    } else {
        for (const Stroke& stroke : std::exchange(state.strokes, {})) state.text += stroke.text;
    }
}

void Input::Reset() { state = State(); }
