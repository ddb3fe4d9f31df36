#pragma once

#include <string>
#include <vector>

#include "base/Event.h"
#include "cloud/sync/ExternalAccounts.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"

// One friend, ticked or not.
class FacebookFriendSelectItem final : public Component {
public:
    static void Describe(Description<FacebookFriendSelectItem>& type);

    void Initialize(const ExternalUser& user);
    const std::string& FriendId() const { return friendId; }
    bool IsSelected() const { return isSelected; }
    void Select(bool isTicked);
    Event<> FriendSelected;  // by a tap

private:
    void Clicked();

    Handle<UIInstantiator> portrait;
    Handle<UILabel> nameLabel;
    Handle<SceneObject> selected, unselected;
    std::string friendId;
    bool isSelected = false;
};

// Friends to choose from, a row above them that ticks all, and how many are ticked.
class FriendList final : public Component {
public:
    static void Describe(Description<FriendList>& type);

    void Show(const std::vector<ExternalUser>& friends, bool hasInvitation);  // all of them ticked
    std::vector<std::string> Chosen() const;                                  // their ids
    Event<> Changed;

private:
    void ButtonSelectAll();
    void SelectionChanged();
    std::vector<FacebookFriendSelectItem*> Rows() const;

    Handle<SceneObject> itemList;  // a block List
    Handle<SceneObject> friendTemplate, invitationTemplate;
    Handle<SceneObject> selectAllPivot, allSelectedPivot, countPivot;
    Handle<UILabel> selectAllLabel, countLabel;
    std::vector<Subscription> selections;
};
