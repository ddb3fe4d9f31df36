#include "liveops/tournaments/star/Views.h"

#include "base/Text.h"
#include "platform/L.h"

// ---- Beginning

void StarTournamentStartView::Describe(Description<StarTournamentStartView>& type) {
    type.Extends<UIView>().Field("timerLabel", &StarTournamentStartView::timerLabel);
}

void StarTournamentStartView::Update() {
    if (const auto* timeLeft = Parameter<StarTournament::TimeLeft>(0)) timerLabel->SetText((*timeLeft)());
}

// ---- End

void StarTournamentEndedView::Describe(Description<StarTournamentEndedView>& type) {
    type.Extends<UIView>()
        .Field("endedDescription", &StarTournamentEndedView::endedDescription)
        .Field("previousEndedDescription", &StarTournamentEndedView::previousEndedDescription)
        .Message("OkClicked", &UIView::CloseWith<1>);
}

void StarTournamentEndedView::ViewLoad(const ViewParameters&) {
    const bool isCurrent = !Parameter<bool>(0) || *Parameter<bool>(0);
    endedDescription->SetActive(isCurrent);
    previousEndedDescription->SetActive(!isCurrent);
}

// ---- Standings

void StarTournamentLeaderboardItem::Describe(Description<StarTournamentLeaderboardItem>& type) {
    using Item = StarTournamentLeaderboardItem;
    type.Extends<RankingRow>().Field("scoreLabel", &Item::scoreLabel).Field("levelLabel", &Item::levelLabel);
    type.Field("prizes", &Item::prizes).Field("prizeIcon", &Item::prizeIcon);
    type.Field("prizeSpriteNames", &Item::prizeSpriteNames);
}

void StarTournamentLeaderboardItem::Show(int rank, const StarTournament::Participant& participant, int level,
                                         bool isPlayer, const StarTournamentConfig& config) {
    const StarTournamentConfig::Reward* const reward = config.RewardOf(rank);
    const bool hasPrize = reward && !reward->Items.empty();
    ShowPlayer({.place = std::to_string(rank),
                .crown = hasPrize ? rank : 0,
                .name = participant.FirstName,
                .isOwn = isPlayer,
                .externalId = participant.externalId,
                .otherId = participant.entry.DeviceId});
    ShowOfRank(*prizeIcon, prizeSpriteNames, hasPrize ? rank : 0);
    prizes->Clear();
    if (hasPrize) prizes->InitializeToFit(reward->Items);
    scoreLabel->SetText(L::FormatNumber(participant.entry.Stars));
    levelLabel->SetText(Text::Fill(L::Get("Level {0}"), {std::to_string(level)}));
}

void StarTournamentLeaderboardView::Describe(Description<StarTournamentLeaderboardView>& type) {
    type.Extends<UIView>()
        .Field("timer", &StarTournamentLeaderboardView::timer)
        .Field("timerLabel", &StarTournamentLeaderboardView::timerLabel)
        .Field("ownPlace", &StarTournamentLeaderboardView::ownPlace)
        .Field("ranking", &StarTournamentLeaderboardView::ranking)
        .Field("loadingSpinner", &StarTournamentLeaderboardView::loadingSpinner);
}

void StarTournamentLeaderboardView::Update() {
    if (const auto* timeLeft = Parameter<StarTournament::TimeLeft>(0)) timerLabel->SetText((*timeLeft)());
}

void StarTournamentLeaderboardView::SetResults(const StarTournament::Results& results, int ownLevel,
                                               const StarTournamentConfig& config) {
    const auto& participants = results.Participants();
    std::vector<RankingList::Player> players;
    for (int rank = 1; const auto& participant : participants)
        players.push_back({participant.entry.UserId + " " + participant.entry.DeviceId, rank++ == results.Rank()});
    ranking->Show(players, [&](SceneObject& row, std::size_t i) {
        const bool isPlayer = players[i].isOwn;
        row.Need<StarTournamentLeaderboardItem>().Show(static_cast<int>(i) + 1, participants[i],
                                                       isPlayer ? ownLevel : participants[i].entry.MaxLevel, isPlayer,
                                                       config);
    });
    ranking->ScrollToOwnRow();
    loadingSpinner->SetActive(false);
}

void StarTournamentLeaderboardView::TellOwnPlace(int rank) {
    timer->SetActive(false);
    ownPlace->Owner().SetActive(true);
    ownPlace->SetText(Text::Fill(L::Get("You made it to place {0}!"), {std::to_string(rank)}));
}

// ---- On the map

void StarTournamentStar::Describe(Description<StarTournamentStar>& type) {
    type.Extends<Component>()
        .Field("normalStar", &StarTournamentStar::normalStar)
        .Field("hardStar", &StarTournamentStar::hardStar);
}
void StarTournamentStar::Initialize(bool isHard) {
    normalStar->SetActive(!isHard);
    hardStar->SetActive(isHard);
}
