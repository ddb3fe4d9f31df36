#pragma once

#include <string>

#include "ui/UIView.h"

class QXDLevelStartView;

// What a view would be given by who shows it in the game, so that `./play --show` has something to show. Nothing for
// most of them.
ViewParameters MakeSampleParameters(const std::string& path);

// What it would be told after it has come.
void FillShownView();
void FillLevelStart(QXDLevelStartView& view, int index);  // a level of the main map
