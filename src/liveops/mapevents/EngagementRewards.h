// Gifts behind links, which are found in posts, letters or on a poster: `vantreldabbleroo://engagement-reward/summer`.
// The game remembers each one that it was opened with, and gives it on the map once the backend has agreed: a link is
// public, and the first device that asks gets the gift.
#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "boot/RuntimeConsole.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/IAccount.h"
#include "inventory/GameItems.h"
#include "inventory/IInventoryManager.h"
#include "inventory/PresentClaims.h"
#include "notifications/DeepLinks.h"
#include "runtime/Stored.h"

// What the backend says of one.
struct EngagementReward {
    bool Success = false;         // it has answered
    bool ClaimedAlready = false;  // by another device
    bool IsClaimedHere = false;   // by this one: just now and given, or its answer was lost
    std::string Network;          // where it was published
    std::vector<GameItem> Rewards;
    std::vector<ItemAmount> Items() const;  // what can be given of them
};

struct PersistedRewardIdentifier {
    std::string RewardIdentifier;
    static void Describe(auto& type) { type.Json("rewardIdentifier", &PersistedRewardIdentifier::RewardIdentifier); }
};
struct PersistedRewardIdentifiers {
    std::vector<PersistedRewardIdentifier> RewardIdentifiers;
    static void Describe(auto& type) { type.Json("rewardIdentifiers", &PersistedRewardIdentifiers::RewardIdentifiers); }
};

class EngagementRewards final : public IDeepLinkHandler, public std::enable_shared_from_this<EngagementRewards> {
public:
    EngagementRewards(std::shared_ptr<RequestFactory> requests, std::shared_ptr<IAccount> account,
                      std::shared_ptr<IInventoryManager> inventory, std::shared_ptr<PresentPlayer> player)
        : requests(std::move(requests)),
          account(std::move(account)),
          claims("EngagementRewards", std::move(inventory), std::move(player)) {}

    std::string GetDomain() const override { return "engagement-reward"; }
    void Handle(const DeepLink& link) override;

    // Those that wait: first what he has asked for already, then the others as they came.
    std::vector<std::string> GetRewardIdentifiers();

    // Asks the backend for a gift. The identifier is forgotten when nobody can have the gift any more.
    Routine GetReward(std::string identifier, EnumeratorResult<EngagementReward> result);
    // Gives the gift if the player may have it. The identifier is then forgotten, unless the backend's answer is still
    // missing.
    Routine ConsumeReward(std::string identifier, EngagementReward reward, EnumeratorResult<ClaimOutcome> outcome);

    // The first gift that the player hasn't put off since the game was started. Empty when there is none.
    std::string NextOffer();
    // Not before the backend knows this device, and never without a backend.
    bool CanOffer() { return account->HasValidCloudDevice() && !NextOffer().empty(); }
    Routine Offer();

private:
    Routine AskForReward(std::string identifier, EngagementReward reward, EnumeratorResult<ClaimAnswer> answer);
    void Remove(const std::string& identifier);
    Routine TryToClaim(std::string identifier, EnumeratorResult<EngagementReward> reward,
                       EnumeratorResult<ClaimOutcome> outcome);
    Routine Claim(std::string identifier);

    std::shared_ptr<RequestFactory> requests;
    std::shared_ptr<IAccount> account;
    PresentClaims claims;
    Stored<PersistedRewardIdentifiers> identifiers{"VantrelModules.EngagementRewards", "RewardIdentifiers"};
    std::set<std::string> postponed;
};

// Lists, asks for and takes what waits.
std::vector<ConsoleCommand> EngagementRewardsCommands();
