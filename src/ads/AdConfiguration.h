// The rules for videos and interstitials: one set for most players, and others for those who came through certain
// advertisements or live in certain countries.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ads/IRewardedVideoPresenter.h"
#include "analytics/MeasurementPartners.h"
#include "cloud/sync/IAccount.h"

class IConfigurationManager;

struct RewardedVideoContextConfiguration {
    std::string placement;
    bool isActive = false;
    int coolDownInSeconds = 0;
    int levelRequired = 0;  // the number of the farthest unlocked level, as players see it
    static void Describe(auto& type) {
        type.Json("RewardedVideoContext", &RewardedVideoContextConfiguration::placement)
            .Json("IsActive", &RewardedVideoContextConfiguration::isActive)
            .Json("CoolDownInSeconds", &RewardedVideoContextConfiguration::coolDownInSeconds)
            .Json("LevelRequired", &RewardedVideoContextConfiguration::levelRequired);
    }
};
struct RewardedVideoConfiguration {
    std::vector<RewardedVideoContextConfiguration> placements;
    static void Describe(auto& type) {
        type.Json("RewardedVideoContextConfiguration", &RewardedVideoConfiguration::placements);
    }
};

// A set that leaves one out spares the players all the same.
struct InterstitialConfiguration {
    int levelRequired = 20;  // the index of the farthest unlocked level, from 0
    int minimumSecondsBetween = 600;
    int minimumSecondsBeforeFirst = 86400;  // since the installation
    static void Describe(auto& type) {
        type.Json("LevelRequiredForInterstitials", &InterstitialConfiguration::levelRequired)
            .Json("MinimumSecondsBetweenInterstitials", &InterstitialConfiguration::minimumSecondsBetween)
            .Json("MinimumSecondsBeforeFirstAd", &InterstitialConfiguration::minimumSecondsBeforeFirst);
    }
};

// An advertisement that players came through. Empty fields fit any.
struct AcquisitionChannel {
    std::string network, campaign, adGroup, creative, label;
    bool Fits(const PersistableAttribution& origin) const;
    static void Describe(auto& type) {
        type.Json("Network", &AcquisitionChannel::network)
            .Json("Campaign", &AcquisitionChannel::campaign)
            .Json("AdGroup", &AcquisitionChannel::adGroup)
            .Json("Creative", &AcquisitionChannel::creative)
            .Json("Label", &AcquisitionChannel::label);
    }
};
struct AdCountries {
    std::vector<std::string> countryCodes;
    static void Describe(auto& type) { type.Json("CountryCodes", &AdCountries::countryCodes); }
};

struct AdConfiguration {
    std::string id;  // for who writes them
    RewardedVideoConfiguration rewardedVideos;
    InterstitialConfiguration interstitials;
    std::vector<AcquisitionChannel> acquisitionChannels;
    AdCountries countries;
    static void Describe(auto& type) {
        type.Json("ID", &AdConfiguration::id)
            .Json("RewardedVideoConfiguration", &AdConfiguration::rewardedVideos)
            .Json("InterstitialConfiguration", &AdConfiguration::interstitials)
            .Json("AquisitionChannels", &AdConfiguration::acquisitionChannels)  // spelled so by the server
            .Json("Countries", &AdConfiguration::countries);
    }
};
struct AdConfigContainer {
    AdConfiguration standard;
    std::vector<AdConfiguration> custom;
    static void Describe(auto& type) {
        type.With(ConfigProvider{"AdConfig"})
            .Json("Default", &AdConfigContainer::standard)
            .Json("Custom", &AdConfigContainer::custom);
    }
};

// Chooses the set for this player, anew whenever his origin or the configuration changes. A set that was chosen stays
// until another one fits.
class AdConfigurationProvider final {
public:
    AdConfigurationProvider(std::shared_ptr<IConfigurationManager> configuration,
                            std::shared_ptr<IPersistableAttributionCache> attribution,
                            std::shared_ptr<IAccount> account);

    const AdConfiguration& ActiveConfiguration() const;
    // Null for a placement that offers no videos.
    const RewardedVideoContextConfiguration* GetRewardedVideoPlacementConfig(AdGroupContext placement) const;

private:
    void SelectConfiguration();
    bool IsMeant(const AdConfiguration& set) const;

    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IPersistableAttributionCache> attribution;
    std::shared_ptr<IAccount> account;
    mutable std::shared_ptr<const AdConfiguration> active;  // keeps the whole record that it is a part of
    Subscription originChanged, configurationChanged;
};
