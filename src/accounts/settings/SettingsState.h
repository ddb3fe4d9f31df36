#pragma once

#include <array>

#include "inventory/InventoryItem.h"
#include "runtime/Json.h"

// What a player recognizes his game by: his level, and his items.
struct SettingsState {
    static const std::array<InventoryItem, 7>& Items();

    int progress = 0;              // the level; 0 when nothing is known
    std::array<int, 7> amounts{};  // of the items

    // From the private part of a document.
    static SettingsState Of(const Json& privateSettings);
};
