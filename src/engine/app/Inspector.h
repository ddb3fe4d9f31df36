#pragma once

#include <string>

#include "base/Vectors.h"

// The way from the screen to the files: what is drawn at a point of the window, the nearest first, each with the line
// of the template that it stands in and with those that this template was put in by; what a tap there does, and where
// the classes of all that stand. Key F12 writes it to the log.
std::string TellWhatIsAt(vec2 pixels);
