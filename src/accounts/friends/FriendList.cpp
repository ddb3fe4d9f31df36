#include "accounts/friends/FriendList.h"

#include <algorithm>

#include "accounts/Portraits.h"
#include "base/StableHash.h"
#include "base/Text.h"
#include "cloud/sync/CloudUser.h"
#include "platform/L.h"
#include "ui/UIListPanels.h"
#include "ui/UISetup.h"

namespace {

constexpr std::size_t longestFirstName = 15;

}  // namespace

// ---- A friend

void FacebookFriendSelectItem::Describe(Description<FacebookFriendSelectItem>& type) {
    type.Extends<Component>()
        .Field("portrait", &FacebookFriendSelectItem::portrait)
        .Field("nameLabel", &FacebookFriendSelectItem::nameLabel)
        .Field("selected", &FacebookFriendSelectItem::selected)
        .Field("unselected", &FacebookFriendSelectItem::unselected)
        .Message("Clicked", &FacebookFriendSelectItem::Clicked);
}

// His first two names.
void FacebookFriendSelectItem::Initialize(const ExternalUser& user) {
    friendId = user.id;
    std::string name = CloudUser{.displayName = user.displayName}.GetFirstName(longestFirstName);
    const auto words = Text::Split(Text::Trim(user.displayName), ' ');
    if (words.size() > 1) name.append(" ").append(words[1]);
    if (name.empty()) name = PortraitsTextureDatabase::GetRandomName(StableHash(user.id));
    nameLabel->SetText(name);
    portrait->GetInstance<FacebookPortraitWithProgress>()->ShowPlayer(user.id);
    Select(true);
}

void FacebookFriendSelectItem::Select(bool isTicked) {
    isSelected = isTicked;
    selected->SetActive(isTicked);
    unselected->SetActive(!isTicked);
}

void FacebookFriendSelectItem::Clicked() {
    UISetup::Get().soundButtonNormal.Play();
    Select(!isSelected);
    FriendSelected.Raise();
}

// ---- All of them

void FriendList::Describe(Description<FriendList>& type) {
    type.Extends<Component>()
        .Field("itemList", &FriendList::itemList)
        .Field("friendTemplate", &FriendList::friendTemplate)
        .Field("invitationTemplate", &FriendList::invitationTemplate)
        .Field("selectAllPivot", &FriendList::selectAllPivot)
        .Field("allSelectedPivot", &FriendList::allSelectedPivot);
    type.Field("selectAllLabel", &FriendList::selectAllLabel)
        .Field("countPivot", &FriendList::countPivot)
        .Field("countLabel", &FriendList::countLabel)
        .Message("ButtonSelectAll", &FriendList::ButtonSelectAll);
}

void FriendList::Show(const std::vector<ExternalUser>& friends, bool hasInvitation) {
    selections.clear();
    auto& panel = *itemList->GetInTree<UIListPanel>(true);
    panel.BeginAdding();
    for (const ExternalUser& user : friends) {
        SceneObject& row = SceneObject::Clone(*friendTemplate);
        panel.AddToContent(row.Need<UIElement>());
        auto& item = row.Need<FacebookFriendSelectItem>();
        item.Initialize(user);
        selections.push_back(item.FriendSelected.Subscribe([this] { SelectionChanged(); }));
    }
    if (hasInvitation) panel.AddToContent(SceneObject::Clone(*invitationTemplate).Need<UIElement>());
    panel.EndAdding();
    selectAllLabel->SetText(Text::Fill(L::Get("All {0} friends"), {std::to_string(friends.size())}));
    selectAllPivot->SetActive(friends.size() > 1);
    SelectionChanged();
}

std::vector<FacebookFriendSelectItem*> FriendList::Rows() const {
    std::vector<FacebookFriendSelectItem*> rows;
    for (const auto& child : itemList->GetInTree<UIListPanel>(true)->ScrollRoot().Children()) {
        if (auto* row = child->Get<FacebookFriendSelectItem>()) rows.push_back(row);
    }
    return rows;
}

std::vector<std::string> FriendList::Chosen() const {
    std::vector<std::string> ids;
    for (const FacebookFriendSelectItem* row : Rows()) {
        if (row->IsSelected()) ids.push_back(row->FriendId());
    }
    return ids;
}

void FriendList::SelectionChanged() {
    const auto count = Chosen().size();
    allSelectedPivot->SetActive(count == Rows().size());
    countPivot->SetActive(count > 0);
    countLabel->SetText(std::to_string(count));
    Changed.Raise();
}

void FriendList::ButtonSelectAll() {
    UISetup::Get().soundButtonNormal.Play();
    const auto rows = Rows();
    const bool isTicked = !std::ranges::all_of(rows, &FacebookFriendSelectItem::IsSelected);
    for (FacebookFriendSelectItem* row : rows) row->Select(isTicked);
    SelectionChanged();
}
