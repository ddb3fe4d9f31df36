#pragma once

#include <vector>

#include "boot/AutomaticBootstrapper.h"

// The builders of all modules that exist, in the order in which boot tries them.
std::vector<BuilderInfo> GetTypesToBoot();
