#pragma once

#include "ads/promotion/CrossPromotionAd.h"
#include "analytics/BasicEvent.h"
#include "engine/app/Screen.h"

// What is told of each advertisement for another game of ours.
struct CrossPromotionBasicEvent : BasicEvent {
    std::string requestId, campaignId;
    std::string game;      // the last part of its package's name
    std::string type;      // "Interstitial" or "Rewarded"
    std::string location;  // the placement
    std::string imageId, imageName, imageResolution;
    std::optional<std::string> videoId, videoName, videoResolution;
    std::string orientation;

    static void Describe(auto& type) {
        using Event = CrossPromotionBasicEvent;
        type.template Extends<BasicEvent>();
        type.Parameter("RequestId", &Event::requestId).Parameter("CampaignId", &Event::campaignId);
        type.Parameter("CrossPromotionGame", &Event::game).Parameter("CrossPromotionType", &Event::type);
        type.Parameter("Location", &Event::location).Parameter("ImageId", &Event::imageId);
        type.Parameter("ImageName", &Event::imageName).Parameter("ImageResolution", &Event::imageResolution);
        type.Parameter("VideoId", &Event::videoId).Parameter("VideoName", &Event::videoName);
        type.Parameter("VideoResolution", &Event::videoResolution).Parameter("Orientation", &Event::orientation);
    }
};

struct CrossPromotionImpressionEvent final : CrossPromotionBasicEvent {
    static void Describe(auto& type) {
        type.template Extends<CrossPromotionBasicEvent>().With(AnalyticsEvent{"crossPromotionImpression"});
    }
};
struct CrossPromotionClickEvent final : CrossPromotionBasicEvent {
    static void Describe(auto& type) {
        type.template Extends<CrossPromotionBasicEvent>().With(AnalyticsEvent{"crossPromotionClick"});
    }
};
struct CrossPromotionCompletedEvent final : CrossPromotionBasicEvent {  // a video was watched to its end
    static void Describe(auto& type) {
        type.template Extends<CrossPromotionBasicEvent>().With(AnalyticsEvent{"crossPromotionCompleted"});
    }
};
struct CrossPromotionClosedEvent final : CrossPromotionBasicEvent {
    static void Describe(auto& type) {
        type.template Extends<CrossPromotionBasicEvent>().With(AnalyticsEvent{"crossPromotionClosed"});
    }
};
