#pragma once

#include "accounts/SocialAccount.h"
#include "runtime/LocalStorage.h"

// The social network's last answers about the player, kept for the next start.
class SocialProfile final : public IFacebookCache, public std::enable_shared_from_this<SocialProfile> {
public:
    explicit SocialProfile(std::shared_ptr<ISocialGraph> graph) : graph(std::move(graph)) {}

    bool IsSessionValid() const override { return graph->IsSessionValid(); }
    bool HasValidFacebookUser() const override { return state.user.has_value(); }
    const FacebookUser& GetFacebookUser() const override;
    const std::vector<FacebookUser>& GetFriendsFacebookUsers() const override { return state.friends; }
    const std::vector<std::string>& GetPermissions() const override { return state.permissions; }
    bool HasFriendListPermissions() const override;

    // Each of these asks the network, and changes nothing unless a good answer comes.
    Routine UpdateAll(EnumeratorResult<bool> isSuccessful) { return Update(&ISocialGraph::GetAll, isSuccessful); }
    Routine UpdateFriends() { return Update(&ISocialGraph::GetFriends, {}); }
    Routine UpdatePermissions() { return Update(&ISocialGraph::GetPermissions, {}); }
    void Clear();

private:
    struct PersistedState {
        std::optional<FacebookUser> user;
        std::vector<FacebookUser> friends;
        std::vector<std::string> permissions;
        static void Describe(auto& type) {
            type.Json("cachedMe", &PersistedState::user)
                .Json("cachedFriends", &PersistedState::friends)
                .Json("cachedPermissions", &PersistedState::permissions);
        }
    };
    using Question = Routine (ISocialGraph::*)(EnumeratorResult<SocialProfileAnswer>);
    Routine Update(Question question, EnumeratorResult<bool> isSuccessful);

    std::shared_ptr<ISocialGraph> graph;
    LocalStorageJSONObject<PersistedState> storage{"FacebookSyncronization", "PersistedStateKey"};
    PersistedState state = storage.Load();
};
