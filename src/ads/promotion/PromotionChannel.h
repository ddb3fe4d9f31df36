#pragma once

#include "ads/CrossPromotion.h"
#include "ads/promotion/CrossPromotionAd.h"
#include "ads/promotion/GeneralData.h"
#include "ads/promotion/LimitedUrlCacher.h"
#include "platform/GameSessions.h"

// What all promotions share.
struct PromotionServices {
    std::shared_ptr<AdServer> server;
    std::shared_ptr<IGeneralDataRetriever> generalData;
    std::shared_ptr<LimitedUrlCacher> pictures, videos;
    std::shared_ptr<IPromotedGameLauncher> launcher;
    std::shared_ptr<IUserProgressProvider> userProgress;
    std::shared_ptr<IGameSessionManager> sessions;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IVantrelDateTime> clock;

    // A signature may follow the name of the file.
    LimitedUrlCacher& GetLimitedUrlCacher(std::string_view url) const {
        return url.substr(0, url.find('?')).ends_with(".mp4") ? *videos : *pictures;
    }
};

std::shared_ptr<ICrossPromotionAd> MakeCrossPromotionAd(AdType type, CrossPromotionAdMetaData data,
                                                        DateTime requestTime, std::shared_ptr<IAdSession> session,
                                                        std::shared_ptr<const PromotionServices> services);

// Keeps advertisements of one kind ready.
std::shared_ptr<ICrossPromotionAdRetriever> MakePromotionChannel(AdType type,
                                                                 std::shared_ptr<const PromotionServices> services);

// The advertisement that is ready, with its picture, to be shown now; the next one is fetched meanwhile. Without a
// picture there is nothing to show.
struct TakenPromotion {
    std::shared_ptr<ICrossPromotionAd> ad;
    std::shared_ptr<Texture> picture;
};
Routine TakePromotion(std::shared_ptr<ICrossPromotionAdRetriever> channel, EnumeratorResult<TakenPromotion> taken);
