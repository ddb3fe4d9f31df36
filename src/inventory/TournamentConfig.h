// What a tournament asks of players, and what they win there.
#pragma once

#include <string>
#include <vector>

#include "base/Enumeration.h"
#include "inventory/InventoryItem.h"
#include "platform/ConfigProvider.h"

enum class TournamentRank : int { None = 0, Bronze = 1, Silver = 2, Gold = 3 };

// For all places from the first to the last of these.
struct TournamentPrizeConfig {
    int RankFrom = 0, RankTo = 0;
    std::vector<ItemAmount> Rewards;

    static void Describe(auto& type) {
        type.Json("RankFrom", &TournamentPrizeConfig::RankFrom)
            .Json("RankTo", &TournamentPrizeConfig::RankTo)
            .Json("Reward", &TournamentPrizeConfig::Rewards);
    }
};

struct TournamentRankConfig {
    std::string Identifier;                     // "Bronze"
    std::vector<TournamentPrizeConfig> Prizes;  // the first places first; the last place is the number of players

    static void Describe(auto& type) {
        type.Json("Identifier", &TournamentRankConfig::Identifier).Json("Prizes", &TournamentRankConfig::Prizes);
    }
};

struct TournamentConfig {
    // The levels of the main map that open them, as players count them.
    int LevelNrRequiredForTournament = 0, LevelNrRequiredForSilverTournament = 0, LevelNrRequiredForGoldTournament = 0;
    // Tournaments have lives of their own. The seconds until one comes back, and how many come back by themselves.
    int LifeRegenerationTime = 0, LifeRegenerationMaxCount = 0;
    std::vector<TournamentRankConfig> Ranks;

    const TournamentRankConfig* GetRankConfig(TournamentRank rank) const {  // null when there is none
        for (const TournamentRankConfig& config : Ranks) {
            if (config.Identifier == NameOf(rank)) return &config;
        }
        return nullptr;
    }
    int GetPrizeTier(TournamentRank rank, int position) const {  // its index; -1 where there is no prize
        const TournamentRankConfig* const prizes = GetRankConfig(rank);
        int tier = -1;
        for (int i = 0; prizes && i < std::ssize(prizes->Prizes); ++i) {
            if (prizes->Prizes[static_cast<std::size_t>(i)].RankFrom <= position) tier = i;
        }
        return tier;
    }
    std::vector<ItemAmount> GetPrize(TournamentRank rank, int position) const {
        const int tier = GetPrizeTier(rank, position);
        return tier < 0 ? std::vector<ItemAmount>()
                        : GetRankConfig(rank)->Prizes[static_cast<std::size_t>(tier)].Rewards;
    }

    static void Describe(auto& type) {
        using Config = TournamentConfig;
        type.With(ConfigProvider{"TournamentConfig"})
            .Json("LevelNrRequiredForTournament", &Config::LevelNrRequiredForTournament);
        type.Json("LevelNrRequiredForSilverTournament", &Config::LevelNrRequiredForSilverTournament);
        type.Json("LevelNrRequiredForGoldTournament", &Config::LevelNrRequiredForGoldTournament);
        type.Json("LifeRegenerationTime", &Config::LifeRegenerationTime);
        type.Json("LifeRegenerationMaxCount", &Config::LifeRegenerationMaxCount).Json("Ranks", &Config::Ranks);
    }
};
