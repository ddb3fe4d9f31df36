#include "game/GameTypes.h"

#include "ads/AdsTypes.h"
#include "base/TypeRegistry.h"
#include "cloud/sync/CloudTypes.h"
#include "content/ContentTypes.h"
#include "game/flows/CloudCurtain.h"
#include "game/samples/AccountGallery.h"
#include "game/samples/BandGallery.h"
#include "game/samples/BoostersGallery.h"
#include "game/samples/ButtonAreaGallery.h"
#include "game/samples/EffectsGallery.h"
#include "game/samples/FriendsSamples.h"
#include "game/samples/GiftsGallery.h"
#include "game/samples/HelpDeskGallery.h"
#include "game/samples/OlderShopGallery.h"
#include "game/samples/PiggyBankGallery.h"
#include "game/samples/RewardsGallery.h"
#include "game/samples/Samples.h"
#include "game/samples/SeasonPassGallery.h"
#include "game/samples/SpecialOffersGallery.h"
#include "game/samples/SurveyGallery.h"
#include "game/samples/TestAnimations.h"
#include "game/samples/TourGallery.h"
#include "game/views/NoInternetErrorView.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/eventmaps/EventMapTypes.h"
#include "liveops/features/FeatureTypes.h"
#include "liveops/leveldash/LevelDash.h"
#include "liveops/mapevents/MapEventTypes.h"
#include "liveops/offers/OfferTypes.h"
#include "liveops/seasonpass/SeasonPassTypes.h"
#include "liveops/surveys/SurveyViews.h"
#include "liveops/tournaments/StarTournament.h"
#include "liveops/tournaments/TournamentTypes.h"
#include "map/MapTypes.h"
#include "notifications/NotificationsTypes.h"
#include "privacy/PrivacyTypes.h"

void RegisterGameTypes() {
    RegisterMapTypes();
    RegisterAdsTypes();
    RegisterCloudTypes();
    RegisterSurveyTypes();
    RegisterContentTypes();
    RegisterFeatureTypes();
    RegisterOfferTypes();
    RegisterStarTournamentTypes();
    RegisterLevelDashTypes();
    RegisterEndlessChallengeTypes();
    RegisterMapEventTypes();
    RegisterEventMapTypes();
    RegisterSeasonPassTypes();
    RegisterPrivacyTypes();
    RegisterNotificationsTypes();
    RegisterTournamentTypes();
    TypeRegistry::Add(MakeTypeModule<CloudCurtain>("flows"));
    TypeRegistry::Add(MakeTypeModule<NoInternetErrorView>("views"));
    TypeRegistry::Add(MakeTypeModule<VipGallery, HelpDeskGallery>("more samples"));
    TypeRegistry::Add(
        MakeTypeModule<SamplesView, SampleRow, SampleKittenView, RewardsGallery, EffectsGallery, BoostersGallery,
                       HighscoresSample, SelectFriendsSample, TourGallery, BandGallery, SurveyGallery, AccountGallery,
                       ButtonAreaGallery, OlderShopGallery, HotStreakGallery, BonusDropGallery, SpecialOffersGallery,
                       TestAnimatingEffect, TestViewAnimator, TestSkeletalAnimations>("samples"));
    TypeRegistry::Add(MakeTypeModule<PiggyBankGallery>("piggy bank samples"));
    TypeRegistry::Add(MakeTypeModule<SeasonPassGallery>("season pass samples"));
}
