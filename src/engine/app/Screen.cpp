#include "engine/app/Screen.h"

#include <optional>

namespace {

struct Display {
    int width = 640, height = 960;
    float dotsPerInch = 160;
    int margin = 0;
    std::optional<Rect> safeArea;
};

Display display;

}  // namespace

int Screen::Width() { return display.width; }
int Screen::Height() { return display.height; }
float Screen::DotsPerInch() { return display.dotsPerInch; }
ScreenOrientation Screen::Orientation() {
    return display.width > display.height ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait;
}
Rect Screen::SafeArea() {
    return display.safeArea.value_or(Rect{0, 0, static_cast<float>(display.width), static_cast<float>(display.height)});
}
void Screen::SetSize(int width, int height, float dotsPerInch, int margin) {
    display = {width, height, dotsPerInch, margin, std::nullopt};
}
int Screen::Margin() { return display.margin; }
void Screen::SetSafeArea(Rect area) { display.safeArea = area; }
