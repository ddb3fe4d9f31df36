#pragma once

#include "boot/ConstantsProvider.h"

// The build constants of this game, from Constants.txt and, where there is one, Constants.local.txt.
ConstantsProvider::Constants ReadConstants();
