#include "ads/CrossPromotionSystemBuilder.h"

#include "ads/CrossPromotion.h"
#include "ads/promotion/Interstitials.h"
#include "ads/promotion/RewardedVideos.h"
#include "boot/BuilderOf.h"

namespace {

class UserProgressProvider final : public IUserProgressProvider {
public:
    explicit UserProgressProvider(std::shared_ptr<IMainProgression> progression)
        : progression(std::move(progression)) {}
    int GetUserProgress() const override { return progression->GetFarthestUnlockedLevelHumanNumber(); }

private:
    std::shared_ptr<IMainProgression> progression;
};

}  // namespace

CrossPromotionProviderSystem CrossPromotionProviderSystemBuidler::Build() {
    return {std::make_shared<UserProgressProvider>(std::get<0>(needed)),
            std::make_shared<ICrossPromotionAdAvailabilityProvider>()};
}
template BuilderInfo BuilderOf<CrossPromotionProviderSystemBuidler>();

CrossPromotionSystem CrossPromotionSystemBuilder::Build() {
    constexpr std::size_t pictures = 5, videos = 2, largestPicture = 8 << 20, largestVideo = 64 << 20;
    const auto& [constants, interstitials, rewardedVideos, sessions, analytics, userProgress, availability, requests,
                 system, store, device, deviceTier, partners, cachers] = needed;
    const std::string url = constants->GetConstantValue("AD_SERVER_URL");
    if (url.empty()) return {std::make_shared<IHubGames>()};

    const auto clock = std::make_shared<VantrelDateTime>();
    const auto server =
        std::make_shared<AdServer>(AdServer::Address{url, constants->GetConstantValue("AD_SERVER_SECRET")}, requests,
                                   deviceTier, system, analytics);
    const auto launcher =
        std::make_shared<PromotedGameLauncher>(constants->GetConstantValue("CROSS_PROMOTION_GAME_ID"), device, store,
                                               partners, std::make_shared<WebRequestFactory>());
    const auto pictureCache = cachers->Create("CrossPromotion/Texture", largestPicture);
    const auto generalData = std::make_shared<GeneralDataRetriever>(server, pictureCache, launcher);
    generalData->RequestGeneralData();

    const auto services = std::make_shared<const PromotionServices>(PromotionServices{
        .server = server,
        .generalData = generalData,
        .pictures = std::make_shared<LimitedUrlCacher>(pictureCache, pictures, "TextureCacherStorage", clock),
        .videos = std::make_shared<LimitedUrlCacher>(cachers->Create("CrossPromotion/Video", largestVideo), videos,
                                                     "VideoCacherStorage", clock),
        .launcher = launcher,
        .userProgress = userProgress,
        .sessions = sessions,
        .analytics = analytics,
        .clock = clock});
    interstitials->Register(
        std::make_shared<InterstitialProvider>(MakePromotionChannel(AdType::Interstitial, services)));
    rewardedVideos->RegisterRewardedVideoProvider(std::make_shared<RewardedVideoProvider>(
        MakePromotionChannel(AdType::Rewarded, services), analytics, availability));
    return {generalData};
}
template BuilderInfo BuilderOf<CrossPromotionSystemBuilder>();
