#pragma once

#include "base/Vectors.h"

enum class ScreenOrientation : int { Unknown = 0, Portrait = 1, PortraitUpsideDown = 2, LandscapeLeft = 3, LandscapeRight = 4, AutoRotation = 5 };

// The window's drawing area, in pixels.
namespace Screen {

int Width();
int Height();
float DotsPerInch();
ScreenOrientation Orientation();
Rect SafeArea();  // what no notch or rounded corner covers; from the lower left corner

// For the window and for tests.
void SetSize(int width, int height, float dotsPerInch = 160);
void SetSafeArea(Rect area);

}  // namespace Screen
