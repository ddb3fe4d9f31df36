#pragma once

#include "base/Vectors.h"

enum class ScreenOrientation : int {
    Unknown = 0,
    Portrait = 1,
    PortraitUpsideDown = 2,
    LandscapeLeft = 3,
    LandscapeRight = 4,
    AutoRotation = 5
};

// The game's part of the window, in pixels.
namespace Screen {

int Width();
int Height();
float DotsPerInch();
ScreenOrientation Orientation();
Rect SafeArea();  // what no notch or rounded corner covers; from the lower left corner

// For the window and for tests. The margin is what the window shows to the left and right of it.
void SetSize(int width, int height, float dotsPerInch = 160, int margin = 0);
int Margin();
void SetSafeArea(Rect area);

}  // namespace Screen
