// The friends who play, too: the player ticks those whom he wants to ask, or to send something.
#pragma once

#include <string>
#include <vector>

#include "accounts/AppRequests.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIViewManager.h"

struct UIEvent;

// One of them.
class FacebookFriendSelectItem final : public Component {
public:
    static void Describe(Description<FacebookFriendSelectItem>& type);

    void Initialize(const ExternalUser& user);
    const std::string& FriendId() const { return friendId; }
    bool IsSelected() const { return isSelected; }
    void Select(bool isTicked);
    Event<> FriendSelected;  // by a tap

private:
    void Clicked(UIEvent&);

    Handle<UIInstantiator> portrait;
    Handle<UILabel> nameLabel;
    Handle<SceneObject> selected, unselected;
    std::string friendId;
    bool isSelected = false;
};

// Shown with a RequestType, and whether friends can be invited who don't play yet, which they can unless told.
class FacebookSelectFriendsAndRequestView final : public UIView {
public:
    enum class RequestType : int { Life = 0, GiftLives = 1, TournamentLife = 3, Key = 4 };

    static void Describe(Description<FacebookSelectFriendsAndRequestView>& type);
    // Whether there is a network that has friends.
    static bool IsAvailable();
    // Signs him in first, if need be; who wants lives is told what else that brings. Without it there is no list.
    static Routine Open(RequestType type, bool showMoreFriends);
    // Why nothing was sent, unless the player didn't want it any more.
    static Routine TellWhyNotSent(SocialAnswer answer);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillDisappear() override { StopLoading(); }
    void Destroyed() override { StopLoading(); }

private:
    void ButtonSelectAll(UIEvent&);
    void ButtonAsk(UIEvent&);
    void ButtonAskOther(UIEvent&);
    void ButtonGetPermission(UIEvent&);
    void ButtonExitClicked(UIEvent&) { Close(0); }

    Routine LoadFriends();
    Routine InviteOthers();
    static Routine Send(Handle<FacebookSelectFriendsAndRequestView> view, RequestType type,
                        std::vector<std::string> friendIds);
    void StopLoading();
    void ShowPage(bool isAllowed);
    void RebuildList();
    void SelectionChanged();
    std::vector<FacebookFriendSelectItem*> Rows() const;

    Handle<UIInstantiator> dialogWithRedBar, buttonAskNow;
    Handle<SceneObject> normalPivot, needPermissionPivot, noFriendsPivot, loadingSpinner;
    Handle<SceneObject> itemList;  // a block List
    Handle<SceneObject> elementTemplate, elementAskOtherTemplate;
    Handle<SceneObject> selectAllPivot, allSelectedPivot, countPivot;
    Handle<UILabel> selectAllLabel, countLabel, noFriendsLabel;
    std::vector<Handle<UISprite>> ornaments;

    RequestType type = RequestType::Life;
    bool showMoreFriends = true, processingAskFriends = false;
    std::vector<ExternalUser> users;
    std::vector<Subscription> selections;
    std::shared_ptr<Fiber> updateFiber = std::make_shared<Fiber>(), inviteOthersFiber = std::make_shared<Fiber>();
};
