#include "levelplay/boosters/TapOrAim.h"

#include "engine/app/Screen.h"
#include "engine/app/Time.h"
#include "levelplay/screen/GameView.h"
#include "ui/UICamera.h"

namespace {

constexpr float longestTap = 0.25f;    // seconds
constexpr float farthestTap = 0.015f;  // as share of the height of the window

}  // namespace

void TapOrAim::Describe(Description<TapOrAim>& type) {
    type.Extends<Component>()
        .Message("OnPress", &TapOrAim::OnPress)
        .Message("OnDrag", &TapOrAim::OnDrag)
        .Message("OnPressCancelled", &TapOrAim::OnPressCancelled);
}

void TapOrAim::OnPress(bool isDown) {
    isPressed = isDown;
    since = Time::Now();
}

void TapOrAim::OnDrag() {
    const UICamera::Pointer* touch = UICamera::CurrentTouch();
    if (touch && glm::length(touch->totalDelta) > farthestTap * static_cast<float>(Screen::Height())) Aim();
}

void TapOrAim::Update() {
    if (isPressed && Time::Now() - since >= longestTap) Aim();
}

void TapOrAim::Aim() {
    const GameView* screen = isPressed ? Owner().GetAbove<GameView>() : nullptr;
    isPressed = false;
    if (screen) UICamera::HandOnPress(Owner(), screen->cannon->Owner());
}
