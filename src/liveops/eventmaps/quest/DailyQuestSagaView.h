#pragma once

#include <vector>

#include "liveops/eventmaps/quest/DailyQuestNode.h"
#include "liveops/eventmaps/quest/DailyQuestSpline.h"
#include "map/SagaAvatarController.h"
#include "shop/ButtonPurchase.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

// The map of the daily quest: the days along a ribbon, who stands where, and below them what can be done now. The
// quest changes first, and then its flow lets the view show how.
class DailyQuestSagaView final : public UIView,
                                 public SagaAvatarController::IDotPositions,
                                 public SagaAvatarController::IAvatarInfoProvider {
public:
    static void Describe(Description<DailyQuestSagaView>& type);

    Event<> PlayClicked, ClickedClose, ClickedClaim;

    void ShowChallenge();  // lays out the days of the present challenge
    void Refresh();        // shows the state of all days, and what the player can do now
    Routine AnimateConsumingReward(int questIndex);
    Routine AnimateCrossingOutMissedQuests(int missed, int furthestAvailable);
    Routine WalkFriend(DailyQuestFriends::FriendProgressionState state, std::function<void(vec3 place)> arrived);
    Routine AnimateFriendProgression(std::vector<DailyQuestFriends::FriendProgressionState> states);

    SceneObject* ContentRoot() const override { return &path->Owner(); }
    vec3 DotPosition(int dotIndex) const override;
    std::optional<SagaAvatarInfo> CreateMeAvatarInfo() override;
    std::optional<CloudUser> GetMe() const override;
    std::vector<std::pair<CloudUser, SagaAvatarInfo>> CreateFriendsAvatarInfos() override;
    int GetProgressMarkerDotIndex() const override { return -1; }

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillDisappear() override { avatars.DetachFromDotProvider(); }
    void Update() override;

private:
    void PlayButtonClicked() { PlayClicked.Raise(); }
    void CloseButtonClicked() { ClickedClose.Raise(); }
    void ClaimButtonClicked() { ClickedClaim.Raise(); }
    void NodeRewardClicked(DailyQuestNode& node);
    void SellSkip(Handle<UIInstantiator> button, ShopItemIdentifier item, std::function<bool()> isObsolete);
    Routine AnimateListedReward(Handle<DailyQuestNode> node);
    Routine HideBubbleSoon();
    Routine AnimateChestReward(Handle<DailyQuestNode> node);

    Handle<DailyQuestSpline> path;
    std::vector<Handle<Instantiator>> days;
    Handle<DailyQuestRewardBubble> bubble;
    Handle<SceneObject> playPivot, claimPivot, waitPivot;
    Handle<UIInstantiator> claimDay;
    Handle<UIInstantiator> skipPlaying, skipWaiting;
    Handle<UILabel> timeLeft;
    Handle<UISprite> claimRewardBackFill;
    Handle<SceneObject> focusedChestPivot;
    Handle<SagaRewardGrid> focusedRewards;

    std::shared_ptr<DailyQuest> quest;
    std::vector<DailyQuestNode*> nodes;  // they live as long as the view
    std::vector<Subscription> rewardClicked;
    std::vector<DailyQuestFriends::FriendProgressionState> movingFriends;
    SagaAvatarController avatars;
    vec2 placedFor{0};  // the size of the path for which the faces stand right
    bool isWaiting = false;
};
