#pragma once

#include <functional>
#include <memory>
#include <string>

#include "levelplay/session/LevelRun.h"
#include "levels/LevelAsset.h"

// What the programs for level authors share.
namespace LevelTool {

// Runs a program with the game's classes and assets, as far as a level needs them, without pictures and sounds. Where
// its arguments aren't understood it tells its usage. Gives the program's status.
int Run(bool isUnderstood, const char* usage, const std::function<int()>& program);
// Loads a level from any file. When something is wrong with it, this writes the mistake and its place to the error
// output, and returns null.
std::shared_ptr<LevelAsset> Load(const std::string& file);

// A game, with the room of a phone. What a bubble gives for a turn, as the umbrella, is on when the next one begins.
std::unique_ptr<LevelRun> Begin(std::shared_ptr<LevelAsset> level, bool isHard);
bool Shoot(LevelRun& run, float degrees);

// Reads a number. Returns false unless it is the whole text.
bool Parse(const std::string& text, int& number);
bool Parse(const std::string& text, float& number);

}  // namespace LevelTool
