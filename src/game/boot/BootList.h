#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "boot/AutomaticBootstrapper.h"

// The builders of all modules that exist, in the order in which boot tries them.
std::vector<BuilderInfo> GetTypesToBoot();

// The names of all builders that the finished game has, in that order.
std::span<const std::string_view> WholeBootOrder();
