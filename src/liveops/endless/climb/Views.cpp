#include "liveops/endless/climb/Views.h"

#include "accounts/Portraits.h"
#include "base/Text.h"
#include "levelplay/screen/GameView.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "ui/Dialogs.h"

void EndlessChallengeStartPopupView::Describe(Description<EndlessChallengeStartPopupView>& type) {
    type.Extends<UIView>().Message("PlayClicked", &UIView::CloseWith<1>);
}

// ---- The ranking

void EndlessChallengeLeaderboardItem::Describe(Description<EndlessChallengeLeaderboardItem>& type) {
    using Item = EndlessChallengeLeaderboardItem;
    type.Extends<RankingRow>().Field("bestRow", &Item::bestRow).Field("unit", &Item::unit);
    type.Field("allTimeBestRow", &Item::allTimeBestRow);
}

void EndlessChallengeLeaderboardItem::Show(int position, const EndlessChallengeParticipant& participant,
                                           int allTimeBest) {
    const std::string& id = participant.deviceId.empty() ? participant.userId : participant.deviceId;
    ShowPlayer({.place = std::to_string(position),
                .crown = position,
                .name = NameInRanking(participant.name, id, participant.isOwn),
                .isOwn = participant.isOwn,
                .externalId = participant.externalId,
                .otherId = participant.userId.empty() ? participant.deviceId : participant.userId});
    if (!participant.isOwn) {  // he has no second line
        const vec3 place = nameLabel->Owner().LocalPosition();
        nameLabel->Owner().SetLocalPosition({place.x, 1, place.z});
    }
    bestRow->SetText(std::to_string(participant.rows));
    unit->SetText(L::Get(participant.rows == 1 ? "row" : "rows"));
    allTimeBestRow->Owner().SetActive(participant.isOwn);
    allTimeBestRow->SetText(Text::Fill(L::Get("Your best: {0}"), {std::to_string(allTimeBest)}));
}

void EndlessChallengeLeaderboardView::Describe(Description<EndlessChallengeLeaderboardView>& type) {
    type.Extends<UIView>()
        .Field("timerLabel", &EndlessChallengeLeaderboardView::timerLabel)
        .Field("ranking", &EndlessChallengeLeaderboardView::ranking)
        .Field("notConnectedPivot", &EndlessChallengeLeaderboardView::notConnectedPivot)
        .Field("notConnectedLabel", &EndlessChallengeLeaderboardView::notConnectedLabel)
        .Message("PlayClicked", &UIView::CloseWith<1>);
}

void EndlessChallengeLeaderboardView::ViewLoad(const ViewParameters&) {
    const auto standings = NeedParameter<EndlessChallengeStandings>(0);
    const int allTimeBest = NeedParameter<int>(1);
    notConnectedPivot->SetActive(standings.returnCode < 0);
    notConnectedLabel->SetText(
        L::Get(standings.returnCode == ReturnCode::NotLatestVersion ? "Not latest version" : "No internet connection"));
    std::vector<RankingList::Player> players;
    for (const auto& one : standings.all) players.push_back({one.userId + " " + one.deviceId, one.isOwn});
    ranking->Show(players, [&](SceneObject& row, std::size_t i) {
        row.Need<EndlessChallengeLeaderboardItem>().Show(static_cast<int>(i) + 1, standings.all[i], allTimeBest);
    });
    ranking->ScrollToOwnRow();
}

void EndlessChallengeLeaderboardView::Update() {
    if (const auto* timeLeft = Parameter<std::function<std::string()>>(2)) timerLabel->SetText((*timeLeft)());
}

// ---- Ends

void EndlessChallengeEndView::Describe(Description<EndlessChallengeEndView>& type) {
    type.Extends<UIView>()
        .Field("frame", &EndlessChallengeEndView::frame)
        .Field("cat", &EndlessChallengeEndView::cat)
        .Field("descriptionRoundScore", &EndlessChallengeEndView::descriptionRoundScore)
        .Field("descriptionBestScore", &EndlessChallengeEndView::descriptionBestScore);
}

void EndlessChallengeEndView::ViewLoad(const ViewParameters&) {
    GameView::SetMusic(nullptr);
    SoundDatabase::Instance().levelFailed.Play();
    const int rows = NeedParameter<int>(0);
    if (rows < 1) {
        frame->GetInstance<DialogFrame>()->SetTitle(L::Get("Oh no!"));
        cat->SetActive(false);  // it cheers
    }
    descriptionRoundScore->SetText(Text::Fill(L::Get("You reached row {0}"), {std::to_string(rows)}));
    descriptionBestScore->SetText(Text::Fill(L::Get("Your best: {0}"), {std::to_string(NeedParameter<int>(1))}));
}

void EndlessChallengeEndPopupView::Describe(Description<EndlessChallengeEndPopupView>& type) {
    type.Extends<UIView>().Field("yourBestLabel", &EndlessChallengeEndPopupView::yourBestLabel);
}

void EndlessChallengeEndPopupView::ViewLoad(const ViewParameters&) {
    yourBestLabel->SetText(Text::Fill(L::Get("Your best: {0}"), {std::to_string(NeedParameter<int>(0))}));
}
