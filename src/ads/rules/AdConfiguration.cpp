#include "ads/AdConfiguration.h"

#include <algorithm>

#include "base/Lists.h"
#include "platform/Configuration.h"

bool AcquisitionChannel::Fits(const PersistableAttribution& origin) const {
    const auto fits = [](const std::string& wanted, const std::optional<std::string>& actual) {
        return wanted.empty() || wanted == actual;
    };
    return fits(network, origin.network) && fits(campaign, origin.campaign) && fits(adGroup, origin.adgroup) &&
           fits(creative, origin.creative) && fits(label, origin.clickLabel);
}

AdConfigurationProvider::AdConfigurationProvider(std::shared_ptr<IConfigurationManager> configuration,
                                                 std::shared_ptr<IPersistableAttributionCache> attribution,
                                                 std::shared_ptr<IAccount> account)
    : configuration(std::move(configuration)), attribution(std::move(attribution)), account(std::move(account)) {
    originChanged = this->attribution->attributionChanged.Subscribe([this] { SelectConfiguration(); });
    configurationChanged = this->configuration->configurationUpdated.Subscribe([this] { SelectConfiguration(); });
    SelectConfiguration();
}

void AdConfigurationProvider::SelectConfiguration() {
    const auto sets = configuration->GetConfig<AdConfigContainer>();
    const auto found = std::ranges::find_if(sets->custom, [this](const AdConfiguration& set) { return IsMeant(set); });
    if (found != sets->custom.end()) active = {sets, &*found};
}

bool AdConfigurationProvider::IsMeant(const AdConfiguration& set) const {
    const PersistableAttribution& origin = attribution->GetAttribution();
    const bool isOriginKnown =
        origin.network || origin.campaign || origin.adgroup || origin.creative || origin.clickLabel;
    if (isOriginKnown && std::ranges::any_of(set.acquisitionChannels,
                                             [&](const AcquisitionChannel& channel) { return channel.Fits(origin); }))
        return true;
    const auto& device = account->GetCloudDevice();
    return device && !device->countryCode.empty() && Contains(set.countries.countryCodes, device->countryCode);
}

const AdConfiguration& AdConfigurationProvider::ActiveConfiguration() const {
    if (!active) {
        const auto sets = configuration->GetConfig<AdConfigContainer>();
        active = {sets, &sets->standard};
    }
    return *active;
}

const RewardedVideoContextConfiguration* AdConfigurationProvider::GetRewardedVideoPlacementConfig(
    AdGroupContext placement) const {
    const auto& placements = ActiveConfiguration().rewardedVideos.placements;
    const auto found = std::ranges::find(placements, placement.Text(), &RewardedVideoContextConfiguration::placement);
    return found == placements.end() ? nullptr : &*found;
}
