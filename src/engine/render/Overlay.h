#pragma once

#include <string_view>

#include "base/Color.h"
#include "base/Vectors.h"

class Renderer;

// What developer views and the device's own alerts draw in Component::Gui, anew in each frame and above everything
// else. Rectangles are in pixels from the upper left corner of the window.
namespace Overlay {

void Box(Rect area, Color color = {0, 0, 0, 0.6f});
void RoundBox(Rect area, float radius, Color color);
// In the middle of the area, in as many lines as its width asks for.
void Label(Rect area, std::string_view text, Color color = Color::white, int size = 16);
// True in the frame in which it is clicked.
bool Button(Rect area, std::string_view text, int size = 16, Color color = {0.35f, 0.75f, 0.28f, 1});

// For the renderer: what has gathered up to now belongs to this frame.
void NextFrame();
void Draw(Renderer& renderer);

}  // namespace Overlay
