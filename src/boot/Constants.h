#pragma once

#include <filesystem>

#include "boot/ConstantsProvider.h"

// The build constants of this game, from Constants.txt, Constants.local.txt where there is one, and a file that was
// named at the start. Later ones win.
ConstantsProvider::Constants ReadConstants(const std::filesystem::path& last = {});
