#include "liveops/offers/special/SpecialOffersHandler.h"

#include <algorithm>

#include "base/Text.h"
#include "platform/L.h"

// Settings of the third version can't be read any more.
std::optional<Json> SpecialOffersHandler::UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) {
    if (fromVersion < 0 || fromVersion == 3 || toVersion != fromVersion + 1 || toVersion > MetaDataVersion())
        return std::nullopt;
    return metaData;
}

std::vector<std::string> SpecialOffersHandler::GetUrlsToCache(const FeatureData& feature) const {
    std::vector<std::string> urls;
    if (const auto settings = GetMetaData(feature))
        urls = {settings->Overview.TextureURL, settings->Overview.SideMapButtonTextureURL};
    std::erase(urls, "");
    return urls;
}

std::string SpecialOffersHandler::GetNotificationText(TimeSpan left, const FeatureInstance& instance) const {
    const int hours = static_cast<int>(left.TotalHours()), minutes = static_cast<int>(left.TotalSeconds() / 60);
    const std::string time = hours > 0 ? Text::Fill(L::Get("{0} hours"), {std::to_string(hours)})
                                       : Text::Fill(L::Get("{0} {0|minute|minutes}"), {std::to_string(minutes)});
    const auto settings = GetMetaData(instance->GetFeatureData());
    const std::string name = settings ? settings->Overview.NotificationDisplayName : "";
    return Text::Fill(L::Get("The {0} will expire in {1}!"), {L::Get(name.empty() ? "Special Offer" : name), time});
}

void SpecialOffersHandler::MergeFeatureInstanceStates(SpecialOfferInstanceCustomData& merged,
                                                      const SpecialOfferInstanceCustomData& current,
                                                      const SpecialOfferInstanceCustomData& cloud) {
    merged.DidShowTimeStamp = std::max(current.DidShowTimeStamp, cloud.DidShowTimeStamp);
}
// An offer that was bought on one device stays bought.
void SpecialOffersHandler::MergeFeatureTypeState(SpecialOfferCustomData& merged, const SpecialOfferCustomData& current,
                                                 const SpecialOfferCustomData& cloud) {
    merged.GlobalCooldownTimestamp = std::max(current.GlobalCooldownTimestamp, cloud.GlobalCooldownTimestamp);
    merged.PendingPurchases = current.PendingPurchases;
    for (const std::string& id : cloud.PendingPurchases)
        if (std::ranges::find(merged.PendingPurchases, id) == merged.PendingPurchases.end())
            merged.PendingPurchases.push_back(id);
}
