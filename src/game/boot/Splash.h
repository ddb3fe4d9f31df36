#pragma once

#include <functional>

#include "base/Color.h"
#include "runtime/Routine.h"

// Covers the screen with the game's picture while the game is put together. After three frames, when it has surely been
// seen, it calls back; one frame later it goes.
Routine ShowSplash(Color background, std::function<void()> splashReady);
