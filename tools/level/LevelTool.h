#pragma once

#include <memory>
#include <string>

#include "levels/LevelAsset.h"

// What the programs for level authors share.
namespace LevelTool {

// The game's classes and assets, as far as a level needs them, without pictures and sounds.
void Prepare();
// Any file. What is wrong with it is written to the error output, with its place; then it is null.
std::shared_ptr<LevelAsset> Load(const std::string& file);

// A number that is the whole text.
bool Parse(const std::string& text, int& number);
bool Parse(const std::string& text, float& number);

}  // namespace LevelTool
