#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "runtime/Stored.h"

class IInventoryManager;

// How far friends are in their own daily quests.
class DailyQuestFriends final {
public:
    // What they see of each other: how many quests somebody has completed.
    struct PublicState {
        int CompletedQuestNumber = 0;

        void MergeFromOther(const PublicState& newest, const PublicState* last);
        static void Describe(auto& type) {
            type.With(PublicSettings<PublicState>("dqPublic")).Json("ldq", &PublicState::CompletedQuestNumber);
        }
    };
    struct FriendProgressionState {
        std::string FacebookId;
        int OldQuestIndex = 0, NewQuestIndex = 0;
    };

    DailyQuestFriends(std::shared_ptr<IUserSettings> settings, std::shared_ptr<IAccount> account,
                      std::shared_ptr<IInventoryManager> inventory)
        : settings(std::move(settings)), account(std::move(account)), inventory(std::move(inventory)) {}

    // Finds the friends who have come farther since the player last saw them, and gives him a coin for each.
    std::vector<FriendProgressionState> RewardFriendsProgress();
    // Called when the player's account was deleted.
    void ForgetPlayer(const CloudUser& user) {
        lastKnownFriends->PerPlayer.erase(user.PlayerId());
        lastKnownFriends->ProgressPerFriend.clear();
        lastKnownFriends.Save();
    }
    // How far each friend was when the player last saw him, by the friend's id in the network.
    std::map<std::string, int> GetLastKnownFriendsProgress() const;

private:
    struct FriendsProgression {
        std::map<std::string, std::map<std::string, int>> PerPlayer;
        std::map<std::string, int> ProgressPerFriend;  // from versions that kept one for all who play here
        static void Describe(auto& type) {
            type.Json("players", &FriendsProgression::PerPlayer).Json("dqfo", &FriendsProgression::ProgressPerFriend);
        }
    };

    std::vector<CloudUser> Friends() const;
    std::string Player() const;
    std::map<std::string, int> KnownFriends() const;  // the friends of the present player

    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IAccount> account;  // may be null
    std::shared_ptr<IInventoryManager> inventory;
    Stored<FriendsProgression> lastKnownFriends{"", "PersistedFriendsCompletedQuest"};  // on this device
};
