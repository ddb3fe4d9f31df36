#include "liveops/tournaments/ranked/TournamentSetup.h"

#include <algorithm>

#include "base/Errors.h"
#include "ui/Dialogs.h"

const TournamentSetup::RankSetup& TournamentSetup::GetRankSetup(TournamentRank rank) const {
    if (ranks.empty()) Fail("{} lists no ranks", resourcePath);
    const auto found = std::ranges::find(ranks, rank, &RankSetup::tournamentRank);
    return found == ranks.end() ? ranks.front() : *found;
}
std::string TournamentSetup::GetDebriefingMessage(int prizeTier) const {
    return prizeTier >= 0 && prizeTier < std::ssize(debriefingMessages)
               ? debriefingMessages[static_cast<std::size_t>(prizeTier)]
               : std::string();
}

void TournamentSetup::Dress(const UIInstantiator& frame, TournamentRank rank, const std::string& title) {
    auto* const dialog = frame.GetInstance<DialogFrame>();
    if (!dialog) return;  // its file is damaged
    dialog->SetTitle(title);
    dialog->SetRibbon(Instance().GetRankSetup(rank).ribbonSpriteName);
}
