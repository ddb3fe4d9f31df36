// Gifts behind links, which are found in posts, letters or on a poster: `vantreldabbleroo://engagement-reward/summer`.
// The game remembers each one that it was opened with, and gives it on the map once the backend has agreed: a link is
// public, and the first device that asks gets the gift.
#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "boot/RuntimeConsole.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/IAccount.h"
#include "inventory/GameItems.h"
#include "inventory/IInventoryManager.h"
#include "notifications/DeepLinks.h"
#include "platform/MapPopups.h"
#include "runtime/Stored.h"

// What the backend says of one.
struct EngagementReward {
    bool Success = false;         // it has answered
    bool ClaimedAlready = false;  // by somebody else, or here and given long ago
    bool IsClaimedHere = false;   // by this device, which hasn't heard of it yet
    std::string Network;          // where it was published
    std::vector<GameItem> Rewards;
};

struct PersistedRewardIdentifier {
    std::string RewardIdentifier;
    bool IsClaimSent = false;  // the backend may count it as given, though nothing was
    static void Describe(auto& type) {
        type.Json("rewardIdentifier", &PersistedRewardIdentifier::RewardIdentifier)
            .Json("claimSent", &PersistedRewardIdentifier::IsClaimSent);
    }
};
struct PersistedRewardIdentifiers {
    std::vector<PersistedRewardIdentifier> RewardIdentifiers;
    static void Describe(auto& type) { type.Json("rewardIdentifiers", &PersistedRewardIdentifiers::RewardIdentifiers); }
};

class EngagementRewards final : public IDeepLinkHandler, public std::enable_shared_from_this<EngagementRewards> {
public:
    EngagementRewards(std::shared_ptr<RequestFactory> requests, std::shared_ptr<IAccount> account,
                      std::shared_ptr<IInventoryManager> inventory)
        : requests(std::move(requests)), account(std::move(account)), inventory(std::move(inventory)) {}

    std::string GetDomain() const override { return "engagement-reward"; }
    void Handle(const DeepLink& link) override;

    std::vector<std::string> GetRewardIdentifiers() const;  // those that wait, in the order in which they came

    // Forgets it when nobody can have it any more.
    Routine GetReward(std::string identifier, EnumeratorResult<EngagementReward> result);
    // `give` runs in the step in which the reward is forgotten, if it is this device's.
    Routine ConsumeReward(std::string identifier, EngagementReward reward, Callback give,
                          EnumeratorResult<bool> result);

    // The first that the player hasn't put off since the game began; empty when there is none.
    std::string NextOffer() const;
    Routine Offer();

private:
    PersistedRewardIdentifier* Find(const std::string& identifier);
    void Remove(const std::string& identifier);
    Routine Claim(std::string identifier);

    std::shared_ptr<RequestFactory> requests;
    std::shared_ptr<IAccount> account;
    std::shared_ptr<IInventoryManager> inventory;
    Stored<PersistedRewardIdentifiers> identifiers{"VantrelModules.EngagementRewards", "RewardIdentifiers"};
    std::set<std::string> postponed;
};

// Lists, asks for and consumes what waits; gives nothing.
std::vector<ConsoleCommand> EngagementRewardsCommands();

struct EngagementRewardsSystem {
    std::shared_ptr<EngagementRewards> engagementRewards;
};
class EngagementRewardsSystemBuilder final
    : public SystemBuilder<EngagementRewardsSystem, RequestFactory, IAccount, IInventoryManager,
                           IDeepLinkHandlersRegistry, IMapPopupManager> {
public:
    using SystemBuilder::SystemBuilder;
    EngagementRewardsSystem Build() override;
};
