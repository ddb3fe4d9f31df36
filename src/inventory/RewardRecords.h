// Rewards as other modules keep them.
#pragma once

#include <string>
#include <vector>

#include "inventory/InventoryItem.h"

// The reward of a daily quest, until the player fetches it.
struct PendingReward {
    int QuestIndex = 0;
    bool Skipped = false;

    bool operator==(const PendingReward& other) const { return QuestIndex == other.QuestIndex; }
    std::string ToString() const {
        return "QuestIndex: " + std::to_string(QuestIndex) + " Skipped: " + (Skipped ? "True" : "False");
    }
    static void Describe(auto& type) { type.Json("qi", &PendingReward::QuestIndex).Json("s", &PendingReward::Skipped); }
};

// The reward for following the game on a social network.
struct SocialNetworkReward {
    std::vector<ItemAmount> Rewards;

    static void Describe(auto& type) { type.Json("Rewards", &SocialNetworkReward::Rewards); }
};
