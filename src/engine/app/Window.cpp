#include "engine/app/Window.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <string_view>

#include "base/Errors.h"
#include "engine/app/Screen.h"
#include "engine/app/ScreenSaver.h"
#include "engine/input/Input.h"
#include "engine/input/ScreenKeyboard.h"

namespace {

// A level can't be played in a sliver.
constexpr int smallestWidth = 160, smallestHeight = 240;

// Nobody thinks longer about a shot, and no film is as long. Desktops count from the last move, too: their screen may
// darken as soon as this time is over.
constexpr auto longestThought = std::chrono::minutes(10);

Key KeyOf(const SDL_Keysym& key) {
    // Cyrillic and Greek keyboards have other letters, but Ctrl+C is in the same place.
    const bool isForeign = key.sym > 0xFF && !(key.sym & SDLK_SCANCODE_MASK) && key.scancode >= SDL_SCANCODE_A &&
                           key.scancode <= SDL_SCANCODE_Z;
    switch (isForeign ? 'a' + key.scancode - SDL_SCANCODE_A : key.sym) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
            return Key::Escape;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::Return;
        case SDLK_SPACE:
            return Key::Space;
        case SDLK_BACKSPACE:
            return Key::Backspace;
        case SDLK_DELETE:
            return Key::Delete;
        case SDLK_TAB:
            return Key::Tab;
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_UP:
            return Key::Up;
        case SDLK_DOWN:
            return Key::Down;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
        case SDLK_w:
            return Key::W;
        case SDLK_a:
            return Key::A;
        case SDLK_s:
            return Key::S;
        case SDLK_d:
            return Key::D;
        case SDLK_c:
            return Key::C;
        case SDLK_v:
            return Key::V;
        case SDLK_x:
            return Key::X;
        case SDLK_y:
            return Key::Y;
        case SDLK_z:
            return Key::Z;
        case SDLK_F11:
            return Key::F11;
        default:
            return Key::None;
    }
}

// Whether somebody is there. The sticks of controllers tremble by themselves.
bool IsFromPlayer(const SDL_Event& event) {
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_MOUSEMOTION:
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEWHEEL:
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_CONTROLLERBUTTONDOWN:
            return true;
        default:
            return false;
    }
}

int ButtonOf(int button) { return button == SDL_BUTTON_LEFT ? 0 : button == SDL_BUTTON_RIGHT ? 1 : 2; }

void HandleTouch(const SDL_TouchFingerEvent& finger, Touch::Phase phase) {
    const int id = static_cast<int>(finger.fingerId & 0x7FFFFFFF);
    const int margin = Screen::Margin();
    const vec2 position(finger.x * static_cast<float>(Screen::Width() + 2 * margin) - static_cast<float>(margin),
                        (1 - finger.y) * static_cast<float>(Screen::Height()));
    Input::MoveTouch({id, phase, position});
}

void TellWhereTextIs(SDL_Window* window, Rect field) {
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    const float screen = static_cast<float>(Screen::Width()), margin = static_cast<float>(Screen::Margin());
    const vec2 scale(static_cast<float>(width) / (screen + 2 * margin), static_cast<float>(height));
    const vec2 corner = vec2(margin + field.x * screen, 1 - field.Top()) * scale;
    const vec2 size = vec2(field.width * screen, field.height) * scale;
    const SDL_Rect place{static_cast<int>(corner.x), static_cast<int>(corner.y), static_cast<int>(size.x),
                         static_cast<int>(size.y)};
    SDL_SetTextInputRect(&place);
}

// A window that is higher than the screen would hide its lower end, and one of few pixels is tiny on a fine screen.
void FitIntoScreen(int& width, int& height, bool mayGrow) {
    SDL_Rect usable;
    if (SDL_GetDisplayUsableBounds(0, &usable) != 0) return;
    if (SDL_RectEmpty(&usable)) SDL_GetDisplayBounds(0, &usable);  // desktops misjudge a panel between two screens
    const float titleBar = 40;
    const float largest = std::min(static_cast<float>(usable.w) / static_cast<float>(width),
                                   (static_cast<float>(usable.h) - titleBar) / static_cast<float>(height));
    const float roomy = 0.9f * largest;  // the title bars of fine screens are higher
    const float scale = std::min(largest, mayGrow ? std::max(1.0f, roomy) : 1.0f);
    width = static_cast<int>(static_cast<float>(width) * scale);
    height = static_cast<int>(static_cast<float>(height) * scale);
}

}  // namespace

Window::Window(const std::string& title, int width, int height, float widestAspect, bool isHeadless,
               bool growsWithScreen)
    : widestAspect(widestAspect) {
    if (isHeadless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "1");  // the first finger is the mouse
    SDL_SetHint(SDL_HINT_APP_NAME, title.c_str());  // where the desktop tells who keeps it awake, or is heard
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");  // else some desktops lose their shadows and effects
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER) != 0)
        Fail("there is no screen to draw on: {}", SDL_GetError());
    // Without a desktop SDL chooses this by itself, and the game would run unseen.
    if (!SDL_GetHint(SDL_HINT_VIDEODRIVER) && SDL_GetCurrentVideoDriver() == std::string_view("offscreen"))
        Fail("there is no screen to draw on: the game needs a desktop, or --headless");
    if (!isHeadless) FitIntoScreen(width, height, growsWithScreen);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // painting order is all we need
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                              SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window) Fail("the window cannot be opened: {}", SDL_GetError());
    if (!isHeadless) SDL_SetWindowMinimumSize(window, smallestWidth, smallestHeight);
    context = SDL_GL_CreateContext(window);
    if (!context) Fail("the graphics driver of this computer lacks OpenGL ES 3: {}", SDL_GetError());
    SDL_GL_SetSwapInterval(isHeadless ? 0 : 1);
    UpdateSize();
}

Window::~Window() {
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_Quit();
}

void Window::UpdateSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    FitScreen(width, height);
}

void Window::FitScreen(int width, int height) {
    float dotsPerInch = 160;
    if (SDL_GetDisplayDPI(std::max(0, SDL_GetWindowDisplayIndex(window)), &dotsPerInch, nullptr, nullptr) != 0)
        dotsPerInch = 160;
    const int used = std::min(width, static_cast<int>(std::lround(static_cast<float>(height) * widestAspect)));
    Screen::SetSize(used + (width - used) % 2, height, dotsPerInch, (width - used) / 2);
}

const Window::News& Window::HandleEvents() {
    const ScreenKeyboard* keyboard = ScreenKeyboard::Current();
    if (isTyping != (keyboard != nullptr)) {
        isTyping = !isTyping;
        if (isTyping) TellWhereTextIs(window, keyboard->Field());
        isTyping ? SDL_StartTextInput() : SDL_StopTextInput();
    }
    SDL_Event event;
    bool isCommand = false, endsWord = false;  // the last key
    while (SDL_PollEvent(&event)) {
        if (IsFromPlayer(event)) lastMove = SystemClock::Passed();
        switch (event.type) {
            case SDL_QUIT:
                news.wantsToQuit = true;
                break;
            case SDL_WINDOWEVENT:
                switch (event.window.event) {
                    case SDL_WINDOWEVENT_SIZE_CHANGED:
                        UpdateSize();
                        break;
                    case SDL_WINDOWEVENT_MINIMIZED:
                    case SDL_WINDOWEVENT_HIDDEN:
                        news.isMinimised = true;
                        break;
                    case SDL_WINDOWEVENT_RESTORED:
                    case SDL_WINDOWEVENT_SHOWN:
                        news.isMinimised = false;
                        break;
                    case SDL_WINDOWEVENT_FOCUS_GAINED:
                        news.hasFocus = true;
                        // SDL asks for text from the beginning, and a desktop without a real keyboard covers half the
                        // screen with its own. It listens only to the window in front.
                        if (!isTyping) SDL_StopTextInput();
                        break;
                    case SDL_WINDOWEVENT_FOCUS_LOST:
                        news.hasFocus = false;
                        break;
                    default:
                        break;
                }
                break;
            case SDL_MOUSEMOTION: {
                int width = 1, height = 1;  // in the units of the mouse, which may be larger than pixels
                SDL_GetWindowSize(window, &width, &height);
                const float scale = static_cast<float>(Screen::Height()) / static_cast<float>(std::max(1, height));
                Input::MovePointer({static_cast<float>(event.motion.x) * scale - static_cast<float>(Screen::Margin()),
                                    static_cast<float>(height - event.motion.y) * scale});
                break;
            }
            case SDL_MOUSEBUTTONDOWN:
                Input::Press(ButtonOf(event.button.button));
                break;
            case SDL_MOUSEBUTTONUP:
                Input::Release(ButtonOf(event.button.button));
                break;
            case SDL_MOUSEWHEEL: {
                // Fingers on a touchpad also move to the side. What lies to the right comes next, as what lies below.
                const float up = event.wheel.preciseY, right = event.wheel.preciseX;
                Input::Turn(std::abs(right) > std::abs(up) ? -right : up);
                break;
            }
            case SDL_FINGERDOWN:
                HandleTouch(event.tfinger, Touch::Phase::Began);
                break;
            case SDL_FINGERMOTION:
                HandleTouch(event.tfinger, Touch::Phase::Moved);
                break;
            case SDL_FINGERUP:
                HandleTouch(event.tfinger, Touch::Phase::Ended);
                break;
            case SDL_KEYDOWN: {
                const SDL_Keycode sym = event.key.keysym.sym;
                const int mod = event.key.keysym.mod;
                if (sym == SDLK_F11 && !event.key.repeat) ToggleFullScreen();
                wasF12Pressed |= sym == SDLK_F12 && !event.key.repeat;
                const Key key = KeyOf(event.key.keysym);
                const bool hasControl = mod & KMOD_CTRL,
                           isLetterOrSign = sym >= SDLK_SPACE && !(sym & SDLK_SCANCODE_MASK);
                endsWord = key == Key::Return || (key >= Key::Left && key <= Key::End);
                isCommand = hasControl && isLetterOrSign;
                Input::Press(key, {.shift = (mod & KMOD_SHIFT) != 0, .control = hasControl});
                break;
            }
            case SDL_KEYUP:
                isCommand = false;
                Input::Release(KeyOf(event.key.keysym));
                break;
            case SDL_TEXTINPUT:
                // Keyboards without Latin letters write with Ctrl, too. An input method may keep a word until Return or
                // an arrow ends it: that key comes first, but means the whole text.
                if (!isCommand) Input::Type(event.text.text, endsWord);
                break;
            case SDL_CONTROLLERDEVICEADDED:
                SDL_GameControllerOpen(event.cdevice.which);
                break;
            case SDL_CONTROLLERBUTTONDOWN:
            case SDL_CONTROLLERBUTTONUP: {
                const Key key = event.cbutton.button == SDL_CONTROLLER_BUTTON_A   ? Key::Controller0
                                : event.cbutton.button == SDL_CONTROLLER_BUTTON_B ? Key::Controller1
                                                                                  : Key::None;
                if (event.type == SDL_CONTROLLERBUTTONDOWN)
                    Input::Press(key);
                else
                    Input::Release(key);
                break;
            }
            default:
                break;
        }
    }
    // Only who plays needs the computer awake, and its screen lit. Behind other windows nobody does.
    const bool isPlayed = news.hasFocus && SystemClock::Passed() - lastMove < longestThought;
    KeepAwake(window, isPlayed);
    return news;
}

void Window::WaitForEvent() { SDL_WaitEventTimeout(nullptr, 250); }
void Window::Present() { SDL_GL_SwapWindow(window); }

void Window::ToggleFullScreen() {
    const bool isFull = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
    SDL_SetWindowFullscreen(window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void Window::ComeToFront() {
    SDL_ShowWindow(window);  // some versions of SDL hide a minimised window, and restore none that is hidden
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(window);
    SDL_RaiseWindow(window);
}

// Without the picture the window has no icon, which is no reason to complain.
void Window::SetIcon(const std::filesystem::path& picture) {
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> icon(IMG_Load(picture.c_str()), &SDL_FreeSurface);
    if (icon) SDL_SetWindowIcon(window, icon.get());
}
