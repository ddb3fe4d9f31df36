#include "liveops/tournaments/ranked/ResultViews.h"

#include <algorithm>

#include "accounts/Portraits.h"
#include "base/StableHash.h"
#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/Dialogs.h"

namespace {

void ShowOne(const std::vector<Handle<SceneObject>>& objects, int number) {
    for (int i = 1; const auto& object : objects) object->SetActive(i++ == number);
}

}  // namespace

// ---- Prizes

void TournamentRewardItem::Describe(Description<TournamentRewardItem>& type) {
    type.Extends<Component>()
        .Field("positionNumber", &TournamentRewardItem::positionNumber)
        .Field("medals", &TournamentRewardItem::medals)
        .Field("paper", &TournamentRewardItem::paper)
        .Field("rewardGrid", &TournamentRewardItem::rewardGrid);
}

void TournamentRewardItem::Show(const TournamentPrizeConfig& tier) {
    const bool isOnePlace = tier.RankFrom == tier.RankTo;
    positionNumber->SetText(isOnePlace ? std::to_string(tier.RankTo)
                                       : fmt::format("{}-{}", tier.RankFrom, tier.RankTo));
    ShowOne(medals, isOnePlace ? tier.RankTo : 0);
    rewardGrid->Clear();
    rewardGrid->Initialize(tier.Rewards, false);
}

void TournamentRewardItem::SetOwn(bool isOwn) { paper->SetSpriteName(isOwn ? "row-own" : "row"); }

void TournamentInfoView::Describe(Description<TournamentInfoView>& type) {
    using View = TournamentInfoView;
    type.Extends<UIView>().Field("frame", &View::frame).Field("portrait", &View::portrait);
    type.Field("rankButtons", &View::rankButtons).Field("numberOfParticipants", &View::numberOfParticipants);
    type.Field("rewardItemPrefab", &View::rewardItemPrefab).Field("grid", &View::grid);
    type.Field("avatarPivot", &View::avatarPivot).Field("avatarAttentionCurve", &View::avatarAttentionCurve);
    type.Field("rowHeight", &View::rowHeight).Message("DismissClicked", &UIView::CloseWith<0>);
}

void TournamentInfoView::ViewLoad(const ViewParameters&) {
    rankClicked = Ranks().clicked.Subscribe([this](TournamentRank rank) { ShowRank(rank); });
    avatarPivot->SetActive(false);
    ShowRank(ShownRank(*this));
}

void TournamentInfoView::ShowRank(TournamentRank rank) {
    TournamentSetup::Dress(
        *frame, rank,
        Text::Fill(L::Get("{0} Prizes"), {L::Get(TournamentSetup::Instance().GetRankSetup(rank).displayName)}));
    Ranks().Select(rank);
    for (const auto& row : rows) row->Owner().Destroy();
    rows.clear();
    const auto config = Tournament::Instance()->Config();
    const TournamentRankConfig* const prizes = config->GetRankConfig(rank);
    for (const TournamentPrizeConfig& tier : prizes ? prizes->Prizes : std::vector<TournamentPrizeConfig>()) {
        SceneObject& row = SceneObject::Clone(*rewardItemPrefab);
        row.SetParent(&*grid);
        row.SetLayerOfTree(grid->Layer());
        const float top = GetElementSize(*grid).y / 2 - rowHeight / 2;
        row.SetLocalPosition({0, top - rowHeight * static_cast<float>(rows.size()), 0});
        row.SetActive(true);
        rows.emplace_back(&row.Need<TournamentRewardItem>());
        rows.back()->Show(tier);
    }
    numberOfParticipants->SetText(
        Text::Fill(L::Get("{0} Contestants"),
                   {std::to_string(prizes && !prizes->Prizes.empty() ? prizes->Prizes.back().RankTo : 0)}));
}

// At the left edge of the row.
vec3 TournamentInfoView::AvatarPlace(std::size_t row) const {
    const SceneObject& object = rows[row]->Owner();
    return object.Position() - vec3(GetElementSize(object).x / 2 + 8, 0, 5);
}

Routine TournamentInfoView::Jump(vec3 from, vec3 to) {
    constexpr float width = 20;
    return FiberAnimation::Animate(1, Curve::EaseInOut(0, 0, 1, 1), [pivot = avatarPivot, from, to](float way) {
        if (pivot) pivot->SetPosition(glm::mix(from, to, way) - vec3(std::sin(way * glm::pi<float>()) * width, 0, 0));
    });
}

Routine TournamentInfoView::AnimateAvatar(int prizeTier) {
    if (auto* dialog = frame->GetInstance<DialogFrame>()) dialog->SetHasCloseButton(false);
    if (rows.empty()) co_return;
    std::size_t row = rows.size() - 1;
    avatarPivot->SetPosition(AvatarPlace(row));
    avatarPivot->SetLocalScale(0);
    avatarPivot->SetActive(true);
    auto* const face = portrait->GetInstance<FacebookPortraitWithProgress>();
    if (face) face->ShowSelf();
    co_yield FiberHelper::Wait(0.75f);
    co_yield FiberAnimation::ScaleTransform(avatarPivot, vec3(0), vec3(1), avatarAttentionCurve, 0);
    if (prizeTier < 0) {  // no prize for this place
        co_yield FiberHelper::Wait(1);
        co_return;
    }
    for (; row > static_cast<std::size_t>(prizeTier); --row) co_yield Jump(AvatarPlace(row), AvatarPlace(row - 1));
    rows[row]->SetOwn(true);
    SoundDatabase::Instance().rewardChestOpen.Play();
    co_yield FiberHelper::Wait(0.35f);
    co_yield rows[row]->AnimateGivingReward();
}

// ---- The end

void TournamentEndedView::Describe(Description<TournamentEndedView>& type) {
    type.Extends<UIView>()
        .Field("frame", &TournamentEndedView::frame)
        .Field("trophy", &TournamentEndedView::trophy)
        .Message("ClaimClicked", &UIView::CloseWith<0>);
}

void TournamentEndedView::ViewLoad(const ViewParameters&) {
    const TournamentRank rank = Tournament::Instance()->Cloud().Rank();
    const auto& setup = TournamentSetup::Instance().GetRankSetup(rank);
    TournamentSetup::Dress(*frame, rank, L::Get(setup.displayName));
    trophy->SetSpriteName(setup.trophySpriteName);
}

// ---- Places

void TournamentLeaderboardItem::Show(int position, const CloudScore& shown, bool isOwn) {
    constexpr std::size_t longestName = 15;
    const std::string name = CloudUser{.displayName = shown.displayName}.GetFirstName(longestName);
    ShowPlayer({.place = fmt::format("#{}", position),
                .crown = position,
                .name = isOwn          ? L::Get("You")
                        : name.empty() ? PortraitsTextureDatabase::GetRandomName(StableHash(shown.deviceId))
                                       : name,
                .isOwn = isOwn,
                .externalId = shown.facebookId,
                .otherId = shown.deviceId});
    score->SetText(L::FormatNumber(shown.score));
}

void TournamentLeaderboardView::Describe(Description<TournamentLeaderboardView>& type) {
    using View = TournamentLeaderboardView;
    type.Extends<UIView>().Field("frame", &View::frame).Field("timeLeft", &View::timeLeft);
    type.Field("ranking", &View::ranking).Field("attentionCurve", &View::attentionCurve);
    type.Message("DismissClicked", &UIView::CloseWith<0>);
}

void TournamentLeaderboardView::ViewLoad(const ViewParameters&) {
    isFinal = Parameter<bool>(0) && *Parameter<bool>(0);
    const TournamentRank rank = Tournament::Instance()->Cloud().Rank();
    TournamentSetup::Dress(*frame, rank, L::Get(TournamentSetup::Instance().GetRankSetup(rank).displayName));
    if (auto* dialog = frame->GetInstance<DialogFrame>()) dialog->SetHasCloseButton(!isFinal);
    stateUpdated = Tournament::Instance()->Cloud().stateUpdated.Subscribe([this] { UpdateTable(); });
    UpdateTable();
    if (isFinal)
        ranking->ScrollToLastRow();
    else
        ranking->ScrollToOwnRow();
}

void TournamentLeaderboardView::UpdateTable() {
    const TournamentCloud& cloud = Tournament::Instance()->Cloud();
    const auto& scores = cloud.SortedOverallScores();
    std::vector<RankingList::Player> players;
    bool isFound = false;
    for (const CloudScore& score : scores) {
        const bool isOwn = !isFound && cloud.IsOwn(score);
        isFound |= isOwn;
        players.push_back({fmt::format("{} {}", score.userId, score.deviceId), isOwn});
    }
    ranking->Show(players, [&](SceneObject& row, std::size_t i) {
        row.Need<TournamentLeaderboardItem>().Show(static_cast<int>(i) + 1, scores[i], players[i].isOwn);
    });
}

void TournamentLeaderboardView::Update() {
    if (const auto tournament = ManagerRepository::Find<Tournament>())
        timeLeft->SetText(tournament->GetTimeRemainingForTournamentAsString());
}

void TournamentLeaderboardView::ViewDidAppear() {
    if (isFinal) animationFiber->Start(PresentPlayer());
}
void TournamentLeaderboardView::ViewWillDisappear() {
    animationFiber->Terminate();
    stateUpdated.End();
}

Routine TournamentLeaderboardView::PresentPlayer() {
    co_yield FiberHelper::Wait(0.4f);
    const int rowsToClimb = static_cast<int>(Tournament::Instance()->Cloud().SortedOverallScores().size()) -
                            Tournament::Instance()->Cloud().GetMyPosition();
    co_yield ranking->ClimbToOwnRow(std::clamp(static_cast<float>(rowsToClimb) * 0.1f, 0.3f, 2.0f));
    co_yield FiberHelper::Wait(0.4f);
    if (const Handle<SceneObject> row = ranking->OwnRow()) {
        row->SetLocalPosition(row->LocalPosition() - vec3(0, 0, 40));
        co_yield FiberAnimation::ScaleTransform(row, vec3(0), vec3(1), attentionCurve, 0);
    }
    co_yield FiberHelper::Wait(0.3f);
    Close(0);
}
