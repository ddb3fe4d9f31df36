#include "liveops/eventmaps/DailyQuestFriends.h"

#include <algorithm>

#include "inventory/IInventoryManager.h"

void DailyQuestFriends::PublicState::MergeFromOther(const PublicState& newest, const PublicState* last) {
    if (last && newest.CompletedQuestNumber == last->CompletedQuestNumber) return;
    const bool hasChangedHere = !last || CompletedQuestNumber != last->CompletedQuestNumber;
    CompletedQuestNumber =
        hasChangedHere ? std::max(CompletedQuestNumber, newest.CompletedQuestNumber) : newest.CompletedQuestNumber;
}

std::vector<CloudUser> DailyQuestFriends::Friends() const {
    return account ? account->GetFriendsUsers() : std::vector<CloudUser>();
}

std::string DailyQuestFriends::Player() const {
    const bool isKnown = account && account->HasValidCloudUser();
    return isKnown ? account->GetCloudUser()->PlayerId() : "";
}

// How far each known friend was. Friends who aren't listed now are kept, because nobody is listed while the player is
// signed out.
std::map<std::string, int> DailyQuestFriends::KnownFriends() const {
    const auto own = lastKnownFriends->PerPlayer.find(Player());
    return own == lastKnownFriends->PerPlayer.end() ? lastKnownFriends->ProgressPerFriend : own->second;
}

std::map<std::string, int> DailyQuestFriends::GetLastKnownFriendsProgress() const {
    auto known = KnownFriends();
    std::map<std::string, int> progress;
    for (const CloudUser& user : Friends()) progress[user.externalId] = known[user.externalId];
    return progress;
}

std::vector<DailyQuestFriends::FriendProgressionState> DailyQuestFriends::RewardFriendsProgress() {
    std::vector<FriendProgressionState> moved;
    const auto before = KnownFriends();
    auto now = before;
    for (const CloudUser& user : Friends()) {
        const auto state = settings->GetFriendSettings<PublicState>(user);
        const int progress = state ? state->CompletedQuestNumber : 0;
        int& known = now[user.externalId];
        if (progress > known) moved.push_back({user.externalId, known, progress});
        known = progress;
    }
    if (now != before) {
        lastKnownFriends->PerPlayer[Player()] = std::move(now);
        lastKnownFriends.Save();
    }
    if (!moved.empty()) inventory->AddCoins(static_cast<int>(moved.size()), "FriendMovedOnQuest");
    return moved;
}
