#pragma once

struct SDL_Window;

// Keeps the screen lit and the computer awake, or lets the desktop decide.
void KeepAwake(SDL_Window* window, bool isAwake);
