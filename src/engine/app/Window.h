#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <utility>

#include "base/SystemClock.h"

struct SDL_Window;

// The window, its GL context, and the way of its events into Input and Screen.
class Window {
public:
    // A window that is wider than the game's screens may be, as share of its height, leaves a margin beside them.
    Window(const std::string& title, int width, int height, float widestAspect, bool isHeadless,
           bool growsWithScreen = false);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // What happened to the window since the last call.
    struct News {
        bool wantsToQuit = false, isMinimised = false, hasFocus = true;
    };
    const News& HandleEvents();
    bool WasF12Pressed() { return std::exchange(wasF12Pressed, false); }
    void WaitForEvent();
    void Present();
    void ToggleFullScreen();
    void ComeToFront();
    void FitScreen(int width, int height);  // as if the window were as large
    void SetIcon(const std::filesystem::path& picture);

private:
    void UpdateSize();

    SDL_Window* window = nullptr;
    void* context = nullptr;
    float widestAspect;
    News news;
    std::chrono::seconds lastMove = SystemClock::Passed();  // of the player
    bool wasF12Pressed = false, isTyping = false;
};
