#include "liveops/leveldash/race/Views.h"

#include "accounts/Portraits.h"
#include "base/Text.h"
#include "platform/L.h"
#include "ui/AnimatedButton.h"
#include "ui/UIViewManager.h"

using LevelDash::TimeLeft;

// ---- Beginning and end

void LevelDashStartView::Describe(Description<LevelDashStartView>& type) {
    type.Extends<UIView>().Field("timerLabel", &LevelDashStartView::timerLabel);
    type.Field("descriptionLabel", &LevelDashStartView::descriptionLabel)
        .Field("beginButton", &LevelDashStartView::beginButton)
        .Message("BeginClicked", &LevelDashStartView::BeginClicked);
}

void LevelDashStartView::ViewLoad(const ViewParameters&) {
    const std::string text = L::Get("Complete levels and compete with other players who also started at level {0}!");
    const int firstLevel = NeedParameter<int>(1) + 1;  // on which he stood, after the farthest that he had won
    descriptionLabel->SetText(Text::Fill(text, {std::to_string(firstLevel)}));
    isReminder = NeedParameter<bool>(2);
    if (isReminder) beginButton->GetInstance<ButtonWithTitle>()->SetTitle(L::Get("Continue"));
}

void LevelDashStartView::Update() {
    if (const auto* timeLeft = Parameter<TimeLeft>(0)) timerLabel->SetText((*timeLeft)());
}

void LevelDashEndedView::Describe(Description<LevelDashEndedView>& type) {
    type.Extends<UIView>().Message("OkClicked", &UIView::CloseWith<1>);
}

// ---- Standings

void LevelDashLeaderboardItem::Describe(Description<LevelDashLeaderboardItem>& type) {
    using Item = LevelDashLeaderboardItem;
    type.Extends<RankingRow>().Field("scoreLabel", &Item::scoreLabel);
    type.Field("prizeIcon", &Item::prizeIcon).Field("prizeSpriteNames", &Item::prizeSpriteNames);
}

void LevelDashLeaderboardItem::Show(const LevelDashEntryDTO& entry, const LevelDashStandings& standings, int startLevel,
                                    int rewards) {
    const int levels = entry.maxLevel - startLevel, rank = standings.GetRank(entry);
    const int prize = rank <= rewards ? rank : 0;
    const bool isOwn = standings.IsOwn(entry);
    const BasicCloudUserDTO* user = standings.GetUser(entry.userId);
    ShowPlayer({.place = std::to_string(rank),
                .crown = prize,
                .name = NameInRanking(user ? user->displayName : "",
                                      entry.deviceId.empty() ? entry.userId : entry.deviceId, isOwn),
                .isOwn = isOwn,
                .externalId = user ? user->externalId : "",
                .otherId = entry.userId.empty() ? entry.deviceId : entry.userId});
    ShowOfRank(*prizeIcon, prizeSpriteNames, prize);
    const std::string text = L::Get(levels == 1 ? "Completed {0} Level" : "Completed {0} Levels");
    scoreLabel->SetText(levels < 1 ? "" : Text::Fill(text, {std::to_string(levels)}));
    // The name of a player who has won nothing yet stands in the middle of the row.
    SceneObject& name = nameLabel->Owner();
    if (namePosition == vec3(0)) namePosition = name.LocalPosition();
    name.SetLocalPosition(levels < 1 ? vec3(namePosition.x, 1, namePosition.z) : namePosition);
}

void LevelDashLeaderboardView::Describe(Description<LevelDashLeaderboardView>& type) {
    type.Extends<UIView>()
        .Field("timerLabel", &LevelDashLeaderboardView::timerLabel)
        .Field("ranking", &LevelDashLeaderboardView::ranking)
        .Field("prizes", &LevelDashLeaderboardView::prizes)
        .Message("InfoClicked", &LevelDashLeaderboardView::InfoClicked);
}

void LevelDashLeaderboardView::ViewLoad(const ViewParameters&) {
    const int startLevel = NeedParameter<int>(1);
    const auto standings = NeedParameter<LevelDashStandings>(2);
    const auto config = NeedParameter<std::shared_ptr<const LevelDashConfig>>(3);
    const auto rewards = static_cast<int>(config->Rewards.size());
    for (int place = 1; const auto& prize : prizes) {
        const auto* reward = config->GetReward(place++);
        prize->Owner().SetActive(reward);
        if (reward) prize->InitializeToFit(reward->Items);
    }
    std::vector<RankingList::Player> players;
    for (const auto& entry : standings.Entries)
        players.push_back({entry.userId + " " + entry.deviceId, standings.IsOwn(entry)});
    ranking->Show(players, [&](SceneObject& row, std::size_t i) {
        row.Need<LevelDashLeaderboardItem>().Show(standings.Entries[i], standings, startLevel, rewards);
    });
    ranking->ScrollToOwnRow(0.4f);
}

void LevelDashLeaderboardView::Update() {
    if (const auto* timeLeft = Parameter<TimeLeft>(0)) timerLabel->SetText((*timeLeft)());
}

void LevelDashLeaderboardView::InfoClicked() {
    UIViewManager::Instance().ShowView<LevelDashStartView>(NeedParameter<TimeLeft>(0), NeedParameter<int>(1), true);
}
