#pragma once

class Application;

// Plays as a small child does: taps whatever looks like a button, beside it, too often and too early, turns the device,
// goes back, and leaves in the middle of everything. The same seed does the same. False when the game holds all input
// off for long.
bool PlayClumsily(Application& application, int steps, int seed);
