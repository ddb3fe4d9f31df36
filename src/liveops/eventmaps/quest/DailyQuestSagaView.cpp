#include "liveops/eventmaps/quest/DailyQuestSagaView.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/HeldBars.h"
#include "inventory/InventoryManager.h"
#include "platform/L.h"
#include "presentation/CommonCurves.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"
#include "ui/UICamera.h"

void DailyQuestSagaView::Describe(Description<DailyQuestSagaView>& type) {
    type.Extends<UIView>()
        .Field("path", &DailyQuestSagaView::path)
        .Field("days", &DailyQuestSagaView::days)
        .Field("bubble", &DailyQuestSagaView::bubble)
        .Field("playPivot", &DailyQuestSagaView::playPivot)
        .Field("claimPivot", &DailyQuestSagaView::claimPivot)
        .Field("claimDay", &DailyQuestSagaView::claimDay)
        .Field("waitPivot", &DailyQuestSagaView::waitPivot)
        .Field("skipPlaying", &DailyQuestSagaView::skipPlaying)
        .Field("skipWaiting", &DailyQuestSagaView::skipWaiting)
        .Field("timeLeft", &DailyQuestSagaView::timeLeft)
        .Field("claimRewardBackFill", &DailyQuestSagaView::claimRewardBackFill);
    type.Field("focusedChestPivot", &DailyQuestSagaView::focusedChestPivot)
        .Field("focusedRewards", &DailyQuestSagaView::focusedRewards)
        .Message("PlayButtonClicked", &DailyQuestSagaView::PlayButtonClicked)
        .Message("CloseButtonClicked", &DailyQuestSagaView::CloseButtonClicked)
        .Message("ClaimButtonClicked", &DailyQuestSagaView::ClaimButtonClicked);
}

void DailyQuestSagaView::ViewLoad(const ViewParameters&) {
    quest = ManagerRepository::Get<DailyQuest>();
    // The shop gives what was paid for, even if this view is closed meanwhile. A quest that another device has won left
    // its present, or the pause after it.
    SellSkip(skipPlaying, ShopItemIdentifier::SkipPlayDailyQuest,
             [quest = quest] { return quest->HasPendingReward() || quest->HasQuestCooldown(); });
    skipPlaying->GetInstance<ButtonPurchase>()->AskBefore(L::Get("Skip this quest for {0} coins?"));
    SellSkip(skipWaiting, ShopItemIdentifier::SkipWaitDailyQuest,
             [quest = quest] { return !quest->HasQuestCooldown(); });
    skipWaiting->GetInstance<ButtonPurchase>()->AskBefore(L::Get("Play the next quest now for {0} coins?"));
    claimRewardBackFill->SetAlpha(0);
    ShowChallenge();
}

void DailyQuestSagaView::ShowChallenge() {
    nodes.clear();
    rewardClicked.clear();
    int chests = 0;
    for (const auto& day : days) {
        const int index = static_cast<int>(nodes.size());
        const auto info = index < quest->Length() ? quest->GetQuestInfo(index) : std::nullopt;
        day->Owner().SetActive(info.has_value());
        if (!info) continue;
        auto* node = day->GetInstance<DailyQuestNode>();
        node->Initialize(*info, chests);
        rewardClicked.push_back(node->RewardClicked.Subscribe([this](DailyQuestNode& it) { NodeRewardClicked(it); }));
        nodes.push_back(node);
    }
    if (placedFor != vec2(0)) avatars.Refresh();
    Refresh();
}

void DailyQuestSagaView::SellSkip(Handle<UIInstantiator> button, ShopItemIdentifier item,
                                  std::function<bool()> isObsolete) {
    button->GetInstance<ButtonPurchase>()->SetByShopItemIdentifier(
        item,
        [self = Handle<DailyQuestSagaView>(this)] {
            if (self) self->Refresh();
        },
        std::move(isObsolete));
}

void DailyQuestSagaView::Refresh() {
    isWaiting = quest->HasQuestCooldown();
    const bool isPending = quest->HasPendingReward();
    claimPivot->SetActive(isPending);
    waitPivot->SetActive(!isPending && isWaiting);
    playPivot->SetActive(!isPending && !isWaiting);
    for (int i = 0; DailyQuestNode * node : nodes) {
        node->UpdateUI(quest->GetQuestState(i), i == quest->CurrentQuestIndex());
        ++i;
    }
    // A new configuration may have fewer days than the player has completed.
    if (const auto current = static_cast<std::size_t>(quest->CurrentQuestIndex()); isPending && current < nodes.size())
        claimDay->GetInstance<DailyQuestNode>()->ShowRewardsOf(*nodes[current]);
}

void DailyQuestSagaView::Update() {
    if (!quest) return;  // the view hasn't been loaded
    if (isWaiting) timeLeft->SetText(quest->GetSecondsLeftInCooldownStr());
    if (isWaiting && !quest->HasQuestCooldown() && !UICamera::InputDisabled()) Refresh();
    if (const vec2 size = path->Size(); size != placedFor) {
        if (placedFor == vec2(0)) avatars.AttachToDotProvider(*this, *this, -20, Rect::FromCenter(vec2(0), size));
        placedFor = size;
        avatars.Refresh();
    }
}

void DailyQuestSagaView::NodeRewardClicked(DailyQuestNode& node) {
    if (bubble->IsShownFor(node))
        bubble->Hide();
    else
        bubble->Show(node);
}

// ---- Who stands where

// The place behind the last quest is the first one, because the next challenge begins there.
vec3 DailyQuestSagaView::DotPosition(int dotIndex) const {
    const int dot = dotIndex < static_cast<int>(nodes.size()) ? std::max(dotIndex, 0) : 0;
    return days[static_cast<std::size_t>(dot)]->Owner().LocalPosition() + vec3(0, 6, 0);
}

std::optional<SagaAvatarInfo> DailyQuestSagaView::CreateMeAvatarInfo() {
    return SagaAvatarInfo{quest->CurrentQuestIndex(), Resources::LoadTemplate("DailyQuest/DailyQuestPlayerAvatar")};
}

std::optional<CloudUser> DailyQuestSagaView::GetMe() const {
    const auto account = ManagerRepository::Find<IAccount>();
    return account ? account->GetCloudUser() : std::nullopt;
}

// The friends who have begun a quest, at the places where the player last saw them.
std::vector<std::pair<CloudUser, SagaAvatarInfo>> DailyQuestSagaView::CreateFriendsAvatarInfos() {
    std::vector<std::pair<CloudUser, SagaAvatarInfo>> friends;
    const auto account = ManagerRepository::Find<IAccount>();
    if (!account) return friends;
    const Handle<SceneObject> visual = Resources::LoadTemplate("DailyQuest/DailyQuestFriendAvatar");
    const auto progress = quest->friends.GetLastKnownFriendsProgress();
    for (const CloudUser& user : account->GetFriendsUsers()) {
        const auto moving =
            std::ranges::find(movingFriends, user.externalId, &DailyQuestFriends::FriendProgressionState::FacebookId);
        const auto known = progress.find(user.externalId);
        if (moving != movingFriends.end())
            friends.emplace_back(user, SagaAvatarInfo{moving->OldQuestIndex, visual});
        else if (known != progress.end() && known->second > 0)
            friends.emplace_back(user, SagaAvatarInfo{known->second, visual});
    }
    return friends;
}

// ---- What has happened

Routine DailyQuestSagaView::AnimateConsumingReward(int questIndex) {
    const HeldInput held;
    bubble->Hide();
    if (questIndex < static_cast<int>(nodes.size())) {
        const Handle<DailyQuestNode> node = nodes[static_cast<std::size_t>(questIndex)];
        const HeldBars bars(*this, node->Rewards());  // until all has arrived
        co_yield node->Type() == DailyQuestNode::NodeType::Boosters ? AnimateChestReward(node)
                                                                    : AnimateListedReward(node);
    }
    Refresh();
    co_yield avatars.MoveAvatar(avatars.GetMeAvatar(), questIndex, questIndex + 1,
                                [](Handle<MapAvatar> me, vec3 from, vec3 to) {
                                    me->UpdateFromLocalPosition(from);
                                    return me->AnimateToLocalPosition(to, Curve::Linear(0, 0, 0.2f, 1));
                                });
    avatars.Refresh();
}

Routine DailyQuestSagaView::AnimateListedReward(Handle<DailyQuestNode> node) {
    SoundDatabase::Instance().vipRewardBling.Play();
    bubble->Show(*node);
    co_yield FiberHelper::Wait(1);
    co_yield FiberHelper::RunParallel({bubble->Grid().Animate(false, false), HideBubbleSoon()});
    co_yield FiberHelper::Wait(0.5f);
}

// Hides the bubble once its items are on their way.
Routine DailyQuestSagaView::HideBubbleSoon() {
    co_yield FiberHelper::Wait(0.3f);
    bubble->Hide();
}

Routine DailyQuestSagaView::AnimateChestReward(Handle<DailyQuestNode> node) {
    const Handle<SceneObject> chest = &node->Chest();
    const Curve curve = CommonCurves::Instance().easeInOut;
    const vec3 place = chest->Position(), size = chest->LocalScale(), focus = focusedChestPivot->Position(),
               focusSize = focusedChestPivot->LocalScale();
    const auto fly = [=, this](bool isOut) {
        const vec3 front(place.x, place.y, focus.z), from = isOut ? front : focus, to = isOut ? focus : front;
        const vec3 fromSize = isOut ? size : focusSize, toSize = isOut ? focusSize : size;
        return FiberAnimation::Animate(0.5f, curve, [=, this](float way) {
            chest->SetPosition(FiberAnimation::LerpNoClamp(from, to, way));
            chest->SetLocalScale(FiberAnimation::LerpNoClamp(fromSize, toSize, way));
            claimRewardBackFill->SetAlpha(0.72f * (isOut ? way : 1 - way));
        });
    };
    SoundDatabase::Instance().rewardChestAnticipate.Play();
    co_yield fly(true);
    co_yield FiberHelper::Wait(0.3f);
    co_yield node->OpenBox();
    focusedRewards->Clear();
    focusedRewards->InitializeInRows(node->Rewards());
    co_yield FiberHelper::Wait(0.6f);
    co_yield focusedRewards->Animate(false, false);
    co_yield fly(false);
    chest->SetPosition(place);
}

// Crosses out the missed days, from the last one backwards.
Routine DailyQuestSagaView::AnimateCrossingOutMissedQuests(int missed, int furthestAvailable) {
    const HeldInput held;
    for (int i = std::min(furthestAvailable, static_cast<int>(nodes.size()) - 1), last = furthestAvailable - missed;
         i >= 0 && i > last; --i) {
        co_yield FiberHelper::RunParallel({nodes[static_cast<std::size_t>(i)]->CrossOut(), FiberHelper::Wait(0.3f)});
    }
}

Routine DailyQuestSagaView::WalkFriend(DailyQuestFriends::FriendProgressionState state,
                                       std::function<void(vec3 place)> arrived) {
    const auto friends = CreateFriendsAvatarInfos();
    const auto user =
        std::ranges::find(friends, state.FacebookId, [](const auto& one) { return one.first.externalId; });
    if (user == friends.end()) co_return;
    const Handle<MapAvatar> avatar = avatars.GetAvatar(user->first.cloudId);
    co_yield avatars.MoveAvatar(avatar, state.OldQuestIndex, state.NewQuestIndex);
    if (avatar) arrived(avatar->Owner().Position());
}

// Moves all friends at once, however many there are. The player already has the coins that they bring.
Routine DailyQuestSagaView::AnimateFriendProgression(std::vector<DailyQuestFriends::FriendProgressionState> states) {
    if (states.empty()) co_return;
    const HeldInput held;
    const HeldBars bars(*this, {{InventoryItem::Coin, static_cast<int>(states.size())}});
    const auto bar = bars.Find(InventoryItem::Coin);
    const auto coins = std::make_shared<int>(InventoryManager::Instance().Coins() - static_cast<int>(states.size()));
    movingFriends = states;
    avatars.Refresh();
    co_yield FiberHelper::Wait(1);
    std::vector<Routine> walks;
    for (const auto& state : states)
        walks.push_back(WalkFriend(state, [bar, coins](vec3 place) {
            if (bar) bar->animator->GiveCoins(place, 1, 0.7f, {}, [bar, coins] { bar->show(++*coins); });
        }));
    co_yield FiberHelper::RunParallel(std::move(walks));
    co_yield FiberHelper::Wait(0.8f);
    movingFriends.clear();
    Refresh();
}
