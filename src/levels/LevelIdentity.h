#pragma once

#include "levels/LevelProxy.h"

// A number for a level of any map, the same in every run: for what is kept about the last one.
int IdentityOf(const LevelProxy& level);
