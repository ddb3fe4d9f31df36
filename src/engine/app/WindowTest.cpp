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

// Some keep each word until a key ends it, others replace a letter. No shortcut writes.
TEST(WindowTest, TakesWhatInputMethodsWriteWithAKey) {
    Window window("test", 64, 96, 1, true);
    struct {
        const char* before;
        SDL_Keysym key;
        const char *written, *after;
    } const cases[] = {{"ab ", {SDL_SCANCODE_LCTRL, SDLK_LCTRL, KMOD_LCTRL, 0}, "việt", "ab việt"},
                       {"ab ", {SDL_SCANCODE_RETURN, SDLK_RETURN, 0, 0}, "việt", "ab việt"},
                       {"ab ", {SDL_SCANCODE_HOME, SDLK_HOME, 0, 0}, "việt", "ab việt"},
                       {"a", {SDL_SCANCODE_BACKSPACE, SDLK_BACKSPACE, 0, 0}, "â", "â"},
                       {"ab", {SDL_SCANCODE_1, SDLK_1, KMOD_LCTRL, 0}, "1", "ab"}};
    for (const auto& [before, key, written, after] : cases) {
        const ScreenKeyboard keyboard(before);
        SDL_Event down{.type = SDL_KEYDOWN}, up{.type = SDL_KEYUP}, text{.type = SDL_TEXTINPUT};
        down.key.keysym = up.key.keysym = key;
        SDL_strlcpy(text.text.text, written, sizeof text.text.text);
        SDL_PushEvent(&down);
        if (!(key.mod & KMOD_CTRL)) SDL_PushEvent(&up);  // a quick stroke
        SDL_PushEvent(&text);
        window.HandleEvents();
        Input::NextFrame();
        EXPECT_EQ(keyboard.Text(), after);
    }
}
