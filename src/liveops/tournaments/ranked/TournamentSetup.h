#pragma once

#include <string>
#include <vector>

#include "inventory/TournamentConfig.h"
#include "runtime/SingletonAsset.h"
#include "ui/Instantiator.h"

// How tournaments look, and what the captain says of them.
class TournamentSetup final : public SingletonAsset<TournamentSetup> {
public:
    struct RankSetup {
        TournamentRank tournamentRank = TournamentRank::None;
        std::string displayName;
        std::string trophySpriteName, medalSpriteName;  // in the atlas of tournaments
        std::string ribbonSpriteName;                   // of dialogs
        InventoryItem ticketItem;

        static void Describe(auto& type) {
            type.Field("tournamentRank", &RankSetup::tournamentRank).Field("displayName", &RankSetup::displayName);
            type.Field("trophySpriteName", &RankSetup::trophySpriteName)
                .Field("medalSpriteName", &RankSetup::medalSpriteName)
                .Field("ribbonSpriteName", &RankSetup::ribbonSpriteName)
                .Field("ticketItem", &RankSetup::ticketItem);
        }
    };

    static constexpr std::string_view resourcePath = "Tournaments/TournamentSetup";
    static void Describe(auto& type) {
        type.template Extends<Asset>()
            .Field("ranks", &TournamentSetup::ranks)
            .Field("tutorialSteps", &TournamentSetup::tutorialSteps)
            .Field("debriefingMessages", &TournamentSetup::debriefingMessages);
    }

    const RankSetup& GetRankSetup(TournamentRank rank) const;  // the first one where there is none
    std::string GetDebriefingMessage(int prizeTier) const;     // empty where there is none

    // Gives a DialogFrame this title and the ribbon of the rank.
    static void Dress(const UIInstantiator& frame, TournamentRank rank, const std::string& title);

    std::vector<RankSetup> ranks;
    std::vector<std::string> tutorialSteps, debriefingMessages;  // the second for each tier of prizes
};
