#include "engine/app/Screen.h"

#include <optional>

namespace {

struct State {
    int width = 640, height = 960;
    float dotsPerInch = 160;
    int margin = 0;
    std::optional<Rect> safeArea;
};

State state;

}  // namespace

int Screen::Width() { return state.width; }
int Screen::Height() { return state.height; }
float Screen::DotsPerInch() { return state.dotsPerInch; }
ScreenOrientation Screen::Orientation() {
    return state.width > state.height ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait;
}
Rect Screen::SafeArea() {
    return state.safeArea.value_or(Rect{0, 0, static_cast<float>(state.width), static_cast<float>(state.height)});
}
void Screen::SetSize(int width, int height, float dotsPerInch, int margin) {
    state = {width, height, dotsPerInch, margin, std::nullopt};
}
int Screen::Margin() { return state.margin; }
void Screen::SetSafeArea(Rect area) { state.safeArea = area; }
