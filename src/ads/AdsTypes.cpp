#include "ads/AdsTypes.h"

#include "ads/devtools/AdTesterView.h"
#include "ads/network/AdTransitionView.h"
#include "ads/promotion/Interstitials.h"
#include "ads/promotion/RewardedVideos.h"
#include "base/TypeRegistry.h"

void RegisterAdsTypes() {
    TypeRegistry::Add(
        MakeTypeModule<AdTransitionView, CrossPromotionInterstitialView, RewardedVideoView, AdTesterView>("ads"));
}
