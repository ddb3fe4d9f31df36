#pragma once

#include "engine/app/Script.h"

// Plays the level on the screen as LevelBot would, with the player's finger, and does what its lesson says: until it is
// won or the balls are used up, so many shots are done, or a dialog asks something. False when no level is played.
bool PlayLevel(Application& application, int shots = 1000);

// For scripts: `play`, and `play 3` for three shots; `fumble 200 7` for 200 steps of a ClumsyHand with the seed 7;
// `console Give Coin 100` for a command of game/boot/ConsoleCommands.h.
Script::Commands LevelCommands();
