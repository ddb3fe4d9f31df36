#include "liveops/eventmaps/quest/DailyQuestFlows.h"

#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "cloud/client/VantrelCloud.h"
#include "levels/LevelDatabase.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/eventmaps/DailyQuestSystemBuilder.h"
#include "liveops/eventmaps/quest/DailyQuestDialog.h"
#include "platform/L.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"
#include "ui/UIViewManager.h"

// ---- The map

Routine DailyQuestMapFlow::Run() {
    const auto self = shared_from_this();
    co_yield maps->fullScreenManager->Push(self);
    co_yield Checkin();
    while (true) {
        while (nextFlowAction == FlowAction::None) co_yield NextFrame{};
        const FlowAction action = std::exchange(nextFlowAction, FlowAction::None);
        if (action == FlowAction::Close) break;
        if (action == FlowAction::Claim) co_yield ClaimReward();
        if (action == FlowAction::Play) co_yield Play();
    }
    co_yield maps->fullScreenManager->Pop();
}

Routine DailyQuestMapFlow::ScreenAcquired() {
    LevelDatabaseCollection::Instance().UpdateLevelDatabasesIfAvailable();
    quest->StartChallenge();
    nextFlowAction = FlowAction::None;
    view = UIViewManager::Instance().ShowView<DailyQuestSagaView>().View();
    const auto choose = [this](FlowAction action) { return [this, action] { nextFlowAction = action; }; };
    clicked.push_back(view->PlayClicked.Subscribe(choose(FlowAction::Play)));
    clicked.push_back(view->ClickedClaim.Subscribe(choose(FlowAction::Claim)));
    clicked.push_back(view->ClickedClose.Subscribe(choose(FlowAction::Close)));
    return {};
}

void DailyQuestMapFlow::ScreenLost() {
    clicked.clear();
    if (view) view->Close(0);
    view = nullptr;
}

Routine DailyQuestMapFlow::Checkin() {
    BeginNextChallenge();
    if (quest->IsHeadStartPending()) {
        co_yield DailyQuestDialog::Show("DailyQuestWelcomeView");
        const HeldInput held;  // one tap is enough for all presents
        while (const auto given = quest->ConsumeHeadStart()) co_yield view->AnimateConsumingReward(*given);
    }
    co_yield ClaimReward();

    const int furthest = quest->FurthestAvailableQuestIndex();
    if (const int missed = quest->RecordMissedQuests()) {
        const bool isNewChallenge = BeginNextChallenge();
        co_yield FiberHelper::Wait(0.5f);
        const std::string lost = Text::Fill(L::Get("You missed {0} daily quests!"), {std::to_string(missed)});
        const std::string next =
            Text::Fill(L::Get("Day {0} is waiting for you!"), {std::to_string(quest->CurrentQuestIndex() + 1)});
        co_yield DailyQuestDialog::Show("DailyQuestBackView", lost + "\n" + next);
        if (!isNewChallenge) co_yield view->AnimateCrossingOutMissedQuests(missed, furthest);
    }
    co_yield view->AnimateFriendProgression(quest->friends.RewardFriendsProgress());
}

Routine DailyQuestMapFlow::ClaimReward() {
    if (const auto given = quest->ConsumePendingReward())
        co_yield view->AnimateConsumingReward(*given);
    else
        view->Refresh();  // another device of the player has given the present already
    BeginNextChallenge();
}

bool DailyQuestMapFlow::BeginNextChallenge() {
    const bool isNew = quest->StartAnewIfExpired();
    if (isNew) view->ShowChallenge();
    return isNew;
}

// Plays the level of the day. If the player only closes the view before it, he is still on this map.
Routine DailyQuestMapFlow::Play() {
    const Handle<DailyQuestSagaView> before = view;
    if (!quest->HasPendingReward() && !quest->HasQuestCooldown()) co_yield std::make_shared<DailyQuestPlayFlow>(quest);
    if (view != before)
        co_yield Checkin();
    else
        view->Refresh();
}

// ---- Its levels

std::string DailyQuestPlayFlow::GetLevelDescriptionForEndUser() const { return L::Get("Daily Quest"); }

void DailyQuestPlayFlow::Ended(Outcome outcome, const ILevelAttempt&) {
    if (outcome == Outcome::Won) quest->SubmitCurrentDailyQuestCompletion(Level().Index());
}

Routine DailyQuestPlayFlow::AfterLevels(std::shared_ptr<ILevelAttempt> last) {
    if (last && last->Completed() && quest->HasPendingReward())
        co_yield DailyQuestDialog::Show("DailyQuestCompletedView");
}

// ---- The ways there

// The player hears of the quest at the map, until he has had its first presents. If he closed the game before he was
// back there, he hears of it at the next start. A gate has the number of the level before it, so gates are left out.
bool DailyQuestUnlockPopup::IsUnlockedBy(int levelIndex) const {
    const int required = quest->Config()->LevelRequiredForDailyQuests;
    if (quest->IsHeadStartPending()) return true;
    if (!quest->IsChallengeRunning()) return progression->GetFarthestUnlockedLevelHumanNumber() == required;
    return levelIndex >= 0 && progression->GetDatabase()->GetGateIndex(levelIndex) < 0 &&
           progression->GetHumanNumberFromLevelIndex(levelIndex) == required;
}

void DailyQuestUnlockPopup::TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) {
    if (!quest->IsChallengeAvailable()) return;
    if (!IsUnlockedBy(unlockedLevelIndex)) return flow.AddSilentAction([quest = quest] { quest->StartChallenge(); });
    quest->StartChallenge(true);
    flow.AddPopup(ShowUnlockPopup(quest, maps));
}

// Waits until the main map has gone. Other popups must not have their turn before that, because nobody would see them.
Routine DailyQuestUnlockPopup::ShowUnlockPopup(std::shared_ptr<DailyQuest> quest, std::shared_ptr<MapFacade> maps) {
    co_yield DailyQuestDialog::Show("DailyQuestUnlockedView");
    if (!quest->IsChallengeAvailable()) co_return;
    const auto map = std::make_shared<DailyQuestMapFlow>(quest, maps);
    maps->flowStack->Push(map);
    while (maps->flowStack->Top() == map) co_yield NextFrame{};
}

std::string DailyQuestEntrance::Status() const {
    if (!IsUnlocked())
        return Text::Fill(L::Get("Unlocks at level {0}"),
                          {std::to_string(quest->Config()->LevelRequiredForDailyQuests)});
    return quest->HasQuestCooldown() ? Text::Fill(L::Get("Cooldown: {0}"), {quest->GetSecondsLeftInCooldownStr()})
                                     : Text::Fill(L::Get("Ends in: {0}"), {quest->GetSecondsLeftTillQuestExpiredStr()});
}

void DailyQuestEntrance::Open() {
    if (IsUnlocked()) return maps->flowStack->Push(std::make_shared<DailyQuestMapFlow>(quest, maps));
    DailyQuestDialog::ShowView("DailyQuestLockedView",
                               Text::Fill(L::Get("Daily Quests are locked until level {0}"),
                                          {std::to_string(quest->Config()->LevelRequiredForDailyQuests)}));
}

DailyQuestSystem DailyQuestSystemBuilder::Build() {
    const auto& [settings, configuration, progression, inventory, shop, account, deletion, features, player, maps,
                 popups, entrances, constants] = needed;
    DailyQuest::Services services{settings, configuration, progression, inventory, shop, account, features, player};
    services.hasTournaments = !CloudUrl(*constants).empty();  // there are no opponents without a backend
    const auto quest = std::make_shared<DailyQuest>(std::move(services));
    deletion->userDeleted.SubscribeForever([weak = std::weak_ptr(quest)](const CloudUser& user) {
        if (const auto present = weak.lock()) present->friends.ForgetPlayer(user);
    });
    popups->RegisterPopupObject(std::make_shared<DailyQuestUnlockPopup>(quest, progression, maps));
    entrances->all.push_back(std::make_shared<DailyQuestEntrance>(quest, maps));
    return {quest, quest};
}
template BuilderInfo BuilderOf<DailyQuestSystemBuilder>();
