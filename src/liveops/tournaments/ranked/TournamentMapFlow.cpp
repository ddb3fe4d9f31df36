#include "liveops/tournaments/ranked/TournamentMapFlow.h"

#include "accounts/Portraits.h"
#include "levels/LevelDatabaseCollection.h"
#include "lobby/LivesViews.h"
#include "platform/L.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"
#include "ui/UIViewManager.h"

namespace {

constexpr int ticketsForNewcomers = 3;
constexpr float secondsBetweenUpdates = 10;

// Greets the player when he comes to tournaments for the first time, and gives him tickets.
Routine Welcome(std::shared_ptr<Tournament> tournament) {
    if (tournament->WasAnnounced()) co_return;
    tournament->Announce(ticketsForNewcomers);
    co_yield UIViewManager::Instance()
        .ShowView<TournamentUnlockedView>(ItemAmount{InventoryItem::TicketBronze, ticketsForNewcomers})
        .WaitForClose();
}

// Plays a level for the tournament. Its score is kept as soon as the victory is certain; the map sends it.
class TournamentPlayFlow final : public EventPlayFlow {
public:
    TournamentPlayFlow(LevelProxy level, std::shared_ptr<Tournament> tournament)
        : EventPlayFlow(std::move(level)), tournament(std::move(tournament)) {}

    bool ConsumesNormalLives() const override { return false; }
    bool AllowRetries() const override { return tournament->Cloud().IsActive(); }

protected:
    void Ended(Outcome outcome, const ILevelAttempt& attempt) override {
        if (outcome == Outcome::Won) tournament->Cloud().KeepScore(Level().Index(), attempt.Stats().Score);
        if (outcome == Outcome::Lost) tournament->UseLife();
    }
    Routine AfterLevels(std::shared_ptr<ILevelAttempt> last) override {
        if (last)
            nextDotIndexToOpen =
                last->Completed() ? Tournament::GetNextLevel(Level().Index()) : tournament->GetHighestUnlockedLevel();
        return {};
    }

private:
    std::shared_ptr<Tournament> tournament;
};

class TournamentScreens final : public Tournament::IFlowProvider {
public:
    Routine ShowTournamentEnded() override {
        co_yield UIViewManager::Instance().ShowView<TournamentEndedView>().WaitForClose();
        const HeldInput held;
        co_yield UIViewManager::Instance().ShowView<TournamentLeaderboardView>(true).WaitForClose();
    }
    Routine JoinNewTournament() override {
        co_yield Welcome(Tournament::Instance());
        const auto choice = UIViewManager::Instance().ShowView<TournamentSelectView>();
        co_yield choice.WaitForClose();
        if (choice.ClosingNumber() == 0) co_yield Tell(TournamentSetup::Instance().tutorialSteps);
    }
    Routine ShowReward(TournamentRank rank, int prizeTier) override {
        co_yield ClimbPrizes(rank, prizeTier);
        const std::string message = TournamentSetup::Instance().GetDebriefingMessage(prizeTier);
        if (!message.empty()) co_yield Tell({message});
    }

private:
    static Routine Tell(std::vector<std::string> steps) {
        if (!steps.empty()) co_yield UIViewManager::Instance().ShowView<TournamentTutorialView>(steps).WaitForClose();
    }
    static Routine ClimbPrizes(TournamentRank rank, int prizeTier) {
        const HeldInput held;
        const auto prizes = UIViewManager::Instance().ShowView<TournamentInfoView>(rank);
        co_yield prizes->AnimateAvatar(prizeTier);
        if (prizes.View()) prizes->Close(0);
        co_yield prizes.WaitForClose();
    }
};

}  // namespace

// ---- Its levels

void TournamentDot::Describe(Description<TournamentDot>& type) {
    type.Extends<MapDot>()
        .Field("scoreLabel", &TournamentDot::scoreLabel)
        .Field("stars", &TournamentDot::stars)
        .Field("bubble", &TournamentDot::bubble);
    type.Field("enabledRoot", &TournamentDot::enabledRoot)
        .Field("disabledRoot", &TournamentDot::disabledRoot)
        .Field("wonRoot", &TournamentDot::wonRoot)
        .Field("nextRoot", &TournamentDot::nextRoot);
}

void TournamentDot::Enabled() {
    if (const auto tournament = ManagerRepository::Find<Tournament>())
        stateUpdated = tournament->Cloud().stateUpdated.Subscribe([this] { UpdateUI(); });
    MapDot::Enabled();
}

void TournamentDot::UpdateUI() {
    const LevelProxy level = Level();
    if (!level.IsValid()) return;
    const bool isUnlocked = IsUnlocked(), isWon = IsCompleted();
    enabledRoot->SetActive(isUnlocked);
    disabledRoot->SetActive(!isUnlocked);
    wonRoot->SetActive(isWon);
    nextRoot->SetActive(!isWon);
    scoreLabel->SetText(L::FormatNumber(level.Points()));
    for (std::size_t i = 0; i < stars.size(); ++i) stars[i]->SetActive(static_cast<int>(i) < level.Stars());
    ApplyDotColourSequence(*bubble, level.Index());
}

// ---- What lies over the map

void TournamentViewButtons::Describe(Description<TournamentViewButtons>& type) {
    using View = TournamentViewButtons;
    type.Extends<EventMapButtonsView>().Field("totalScore", &View::totalScore).Field("rivalScore", &View::rivalScore);
    type.Field("rivalTitle", &View::rivalTitle).Field("rankName", &View::rankName).Field("medal", &View::medal);
    type.Field("rivalPortrait", &View::rivalPortrait).Field("standing", &View::standing);
    type.Message("ShowRankRewardsClicked", &View::ShowRankRewardsClicked)
        .Message("LeaderboardClicked", &View::LeaderboardClicked);
}

void TournamentViewButtons::ViewWillAppear() {
    stateUpdated = Tournament::Instance()->Cloud().stateUpdated.Subscribe([this] { UpdateUI(); });
    updates->Start(KeepUpToDate());
    UpdateUI();
}
void TournamentViewButtons::Disabled() {
    updates->Terminate();
    stateUpdated.End();
}

void TournamentViewButtons::Update() {
    EventMapButtonsView::Update();
    if (hasFocus && !Tournament::Instance()->Cloud().IsActive()) Ended.Raise();
}

// Updates the places at once and then regularly, because others go on, and so may the player on another device.
Routine TournamentViewButtons::KeepUpToDate() {
    const auto tournament = Tournament::Instance();
    while (true) {
        // A score that is on its way brings the places, too.
        if (tournament->Cloud().IsActive() && !tournament->Cloud().HasKeptScore())
            co_yield tournament->Cloud().Update();
        co_yield FiberHelper::Wait(secondsBetweenUpdates);
    }
}

void TournamentViewButtons::UpdateUI() {
    const auto tournament = Tournament::Instance();
    for (const auto& part : standing) part->SetActive(tournament->Cloud().IsJoined());
    const auto& setup = TournamentSetup::Instance().GetRankSetup(tournament->Cloud().Rank());
    medal->SetSpriteName(setup.medalSpriteName);
    rankName->SetText(L::Get(setup.displayName));
    totalScore->SetText(L::FormatNumber(tournament->Cloud().GetMyOverallScore()));
    auto* const face = rivalPortrait->GetInstance<FacebookPortraitWithProgress>();
    if (const CloudScore* const rival = tournament->FindNextPlayerToBeat()) {
        rivalTitle->SetText(L::Get("To beat"));
        rivalScore->SetText(L::FormatNumber(rival->score));
        face->ShowPlayer(rival->facebookId, rival->deviceId);
        return;
    }
    rivalTitle->SetText(L::Get("You lead!"));
    rivalScore->SetText(totalScore->Text());
    face->ShowSelf();
}

void TournamentViewButtons::ShowRankRewardsClicked() {
    UIViewManager::Instance().ShowView<TournamentInfoView>(Tournament::Instance()->Cloud().Rank());
}
void TournamentViewButtons::LeaderboardClicked() {
    UIViewManager::Instance().ShowView<TournamentLeaderboardView>(false);
}

// ---- The map

void TournamentMapFlow::AfterScreenLost() {
    ended.End();
    updated.End();
    EventMapFlow::AfterScreenLost();
}

Routine TournamentMapFlow::PlayOut(int dotToOpen) {
    const EnumeratorResult<bool> didSucceed;
    co_yield tournament->StartFlow(std::make_shared<TournamentScreens>(), didSucceed);
    if (!didSucceed) {
        EndThisFlow();
        co_return;
    }
    ended = static_cast<TournamentViewButtons&>(*buttons).Ended.Subscribe([this] {
        if (IsMapIdle()) RunPostPlayFlowSequence();
    });
    updated = tournament->Cloud().stateUpdated.Subscribe([this] {
        if (IsMapIdle() && MapContent().Avatars().AnyAvatarsNeedMoving()) RunPostPlayFlowSequence();
    });
    co_yield AnimateAvatarProgressIfAny();
    if (MapContent().Avatars().AnyAvatarsNeedMoving()) co_yield AnimateAvatarProgressIfAny();  // heard meanwhile
    // Another tournament may have begun meanwhile, in which this level isn't open yet.
    if (dotToOpen > 0 && IsLevelDotPlayable(dotToOpen)) StartFlowForDot(dotToOpen);
}

std::shared_ptr<IFlow> TournamentMapFlow::CreatePlayFlow(int dotIndex) {
    if (tournament->CanPlay()) {
        const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase("Tournament");
        return std::make_shared<TournamentPlayFlow>(database->GetLevel(dotIndex), tournament);
    }
    UIViewManager::Instance().ShowView<NoMoreLivesView>(true);
    return nullptr;
}

// ---- The first time

void TournamentPopup::TryShowPopup(int, MapPopupFlow& flow) {
    const bool wasAnnounced = tournament->WasAnnounced();
    const TournamentCloud& cloud = tournament->Cloud();
    if (!tournament->IsTournamentRankUnlocked(TournamentRank::Bronze)) return;
    if (cloud.IsJoined()) answeredFor->reset();  // if he signs out and in, that is forgotten
    if (wasAnnounced && (cloud.IsJoined() || *answeredFor == cloud.UserId())) return;
    if (std::exchange(*hasAnswered, false) && !wasAnnounced) flow.AddInvitation(Announce(tournament, openMap));
    if (asking->IsTerminated()) asking->Start(Ask(tournament, hasAnswered, answeredFor));
}

Routine TournamentPopup::Ask(std::shared_ptr<Tournament> tournament, std::shared_ptr<bool> hasAnswered,
                             std::shared_ptr<std::optional<std::string>> answeredFor) {
    const std::string player = tournament->Cloud().UserId();
    const EnumeratorResult<int> returnCode;
    co_yield tournament->Cloud().UpdateStatus(returnCode);
    *hasAnswered = returnCode >= 0 && tournament->Cloud().IsValid();
    if (*hasAnswered) *answeredFor = player;
}

Routine TournamentPopup::Announce(std::shared_ptr<Tournament> tournament, Callback openMap) {
    if (tournament->WasAnnounced()) co_return;  // another device has announced them before this popup had its turn
    co_yield Welcome(tournament);
    openMap();
}
