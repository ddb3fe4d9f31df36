// Rewards players once for each page of the game in a social network, one after the other. A button beside the map
// offers the next one. Pages without an address aren't offered: `SocialConfig` names them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/UserSettings.h"
#include "inventory/RewardRecords.h"
#include "platform/Configuration.h"

class IInventoryManager;

struct SocialConfig {
    std::string FacebookNormalUrl, FacebookSecondaryNormalUrl, InstagramNormalUrl, YouTubeNormalUrl, TwitterNormalUrl;
    SocialNetworkReward FacebookRewards, FacebookSecondaryRewards, InstagramRewards, YouTubeRewards, TwitterRewards;
    int RequiredLevel = 0;  // the farthest one must be at least this

    static void Describe(Description<SocialConfig>& type);
};

class LikeUsManager final {
public:
    struct PersistableState {
        bool FacebookFreeGiftConsumed = false, FacebookSecondaryFreeGiftConsumed = false,
             TwitterFreeGiftConsumed = false, InstagramFreeGiftConsumed = false, YouTubeFreeGiftConsumed = false;

        void MergeFromOther(const PersistableState& newest, const PersistableState*);
        static void Describe(Description<PersistableState>& type);
    };
    struct Network {
        bool PersistableState::* isConsumed;
        std::string SocialConfig::* address;
        SocialNetworkReward SocialConfig::* reward;
        const char *message, *icon;
    };

    LikeUsManager(std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<IUserSettings> settings,
                  std::shared_ptr<IInventoryManager> inventory)
        : config(std::move(configuration)), settings(std::move(settings)), inventory(std::move(inventory)) {}

    const Network* CurrentNetwork() const;  // null once there are no more
    std::vector<ItemAmount> CurrentSocialRewards() const;
    bool IsOffered(int farthestLevel) const;
    // Gives the reward and opens the page. What the player does there isn't checked. False when he has had the reward
    // already.
    bool GiveRewardAndUpdateNextSocialNetwork();

private:
    PersistableState& State() const { return settings->GetSettings<PersistableState>(); }

    ConfigGetter<SocialConfig> config;
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IInventoryManager> inventory;
};
