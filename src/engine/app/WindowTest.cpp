#include "engine/app/Window.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "base/SystemClock.h"
#include "engine/input/Input.h"
#include "engine/input/ScreenKeyboard.h"

// The desktop darkens and locks its screen, and sleeps, though a game is open behind other windows, or was left in
// front in the evening.
TEST(WindowTest, KeepsTheComputerAwakeOnlyForWhoPlays) {
    Window window("test", 64, 96, 1, true);
    const auto lets = [&window](SDL_Event event) {
        SDL_PushEvent(&event);
        window.HandleEvents();
        return SDL_IsScreenSaverEnabled() == SDL_TRUE;
    };
    SDL_Event focus{.type = SDL_WINDOWEVENT};
    focus.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
    EXPECT_TRUE(lets(focus));
    focus.window.event = SDL_WINDOWEVENT_FOCUS_GAINED;
    EXPECT_FALSE(lets(focus));
    SystemClock::LetPass(std::chrono::hours(1));
    EXPECT_TRUE(lets(focus));
    EXPECT_FALSE(lets({.type = SDL_MOUSEMOTION}));
    SystemClock::Reset();
}

// Else a desktop without a real keyboard covers half the game with its own.
TEST(WindowTest, AsksForTextOnlyWhileSomebodyWrites) {
    Window window("test", 64, 96, 1, true);
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = SDL_WINDOWEVENT_FOCUS_GAINED;
    SDL_PushEvent(&event);
    window.HandleEvents();
    EXPECT_FALSE(SDL_IsTextInputActive());
    const ScreenKeyboard keyboard("");
    window.HandleEvents();
    EXPECT_TRUE(SDL_IsTextInputActive());
}

TEST(WindowTest, TakesWhatDesktopsHaveAndPhonesDoNot) {
    Window window("test", 64, 96, 1, true);
    const auto tell = [&window](SDL_Event event) {
        SDL_PushEvent(&event);
        window.HandleEvents();
        Input::NextFrame();
    };
    SDL_Event swipe{.type = SDL_MOUSEWHEEL};
    swipe.wheel.preciseX = 0.5f;  // two fingers on a touchpad that move to the right
    swipe.wheel.preciseY = 0.1f;
    tell(swipe);
    EXPECT_EQ(Input::Wheel(), -0.5f);

    const ScreenKeyboard keyboard("");
    SDL_SetClipboardText("mia@cats.example");
    SDL_Event key{.type = SDL_KEYDOWN};
    key.key.keysym = {SDL_SCANCODE_V, 0x43C, KMOD_LCTRL, 0};  // on a Cyrillic keyboard
    SDL_PushEvent(&key);
    SDL_Event letter{.type = SDL_TEXTINPUT};  // which comes with it where no other keyboard is set
    SDL_strlcpy(letter.text.text, "м", sizeof letter.text.text);
    tell(letter);
    EXPECT_EQ(keyboard.Text(), "mia@cats.example");
    key.key.keysym = {SDL_SCANCODE_BACKSPACE, SDLK_BACKSPACE, 0, 0};
    for (const Uint8 isRepeated : {0, 1, 1}) {
        key.key.repeat = isRepeated;
        tell(key);
    }
    EXPECT_EQ(keyboard.Text(), "mia@cats.exam");
}
