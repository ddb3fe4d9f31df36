// Lists the friends who play, too. The player ticks those whom he wants to ask, or to send something. Other modules
// open it with AskFriends::Open.
#pragma once

#include "accounts/AskFriends.h"
#include "accounts/friends/FriendList.h"
#include "runtime/Fiber.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

// (an AskFriends::Purpose, whether friends can be invited who don't play yet)
class FacebookSelectFriendsAndRequestView final : public UIView {
public:
    static void Describe(Description<FacebookSelectFriendsAndRequestView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillDisappear() override { StopLoading(); }
    void Destroyed() override { StopLoading(); }

private:
    void ButtonAsk();
    void ButtonAskOther();
    void ButtonGetPermission();

    Routine LoadFriends();
    static Routine Send(Handle<FacebookSelectFriendsAndRequestView> view, AskFriends::Purpose purpose,
                        std::vector<std::string> friendIds);
    void StopLoading();
    void ShowPage(bool isAllowed);
    void ShowButton();

    Handle<UIInstantiator> dialogWithRedBar, buttonAskNow;
    Handle<SceneObject> normalPivot, needPermissionPivot, noFriendsPivot, loadingSpinner;
    Handle<FriendList> friendList;
    Handle<UILabel> noFriendsLabel;
    std::vector<Handle<UISprite>> ornaments;

    AskFriends::Purpose purpose = AskFriends::Purpose::Life;
    bool showMoreFriends = true, isSending = false;
    Subscription selectionChanged;
    std::shared_ptr<Fiber> updateFiber = std::make_shared<Fiber>(), inviteOthersFiber = std::make_shared<Fiber>();
};
