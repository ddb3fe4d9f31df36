#include "map/MapTypes.h"

#include "accounts/AccountTypes.h"
#include "base/TypeRegistry.h"
#include "levelplay/LevelPlayTypes.h"
#include "map/GateManager.h"
#include "map/InfoView.h"
#include "map/MapDot.h"
#include "map/PlayerAvatarMapLocation.h"
#include "map/SagaMapView.h"
#include "map/SideButtonsArea.h"
#include "map/gates/GateViews.h"
#include "map/hud/MainMapButtonsView.h"
#include "map/hud/SettingsView.h"
#include "map/hud/achievements/AchievementsViews.h"
#include "map/hud/followus/LikeUsView.h"
#include "map/hud/highscores/HighscorePanel.h"
#include "map/hud/inbox/InboxView.h"
#include "map/hud/level/HotStreakJug.h"
#include "map/hud/level/LevelObjectiveView.h"
#include "map/hud/level/LevelResultView.h"
#include "map/hud/level/QXDLevelStartView.h"
#include "map/hud/lives/LivesBar.h"
#include "map/hud/lives/LivesViews.h"
#include "map/hud/lives/UnlimitedLives.h"
#include "map/hud/reviews/ReviewViews.h"
#include "map/offers/BuyCatPowerView.h"
#include "map/offers/OutOfMoves.h"
#include "map/start/IntroView.h"
#include "map/story/StoryIntroView.h"
#include "map/story/StoryOutroView.h"
#include "map/streaming/MapSegment.h"
#include "shop/ShopTypes.h"

void RegisterMapTypes() {
    RegisterLevelPlayTypes();
    RegisterShopTypes();
    RegisterAccountTypes();
    TypeRegistry::Add(MakeTypeModule<MapSettings, MapViewSetup, MapStreamer, MapSegment, RuntimeEndPiece, SagaMapView,
                                     LevelDot, GateDot, FlashAtCurrentLevel, MapProgressionEnabler, MapAvatar,
                                     MapSystemSetup, PlayerAvatarMapLocation, GateManager::PersistableState>("map"));
    TypeRegistry::Add(
        MakeTypeModule<Keyhole, GateKeyHoles, GateScene, GateRewardView, GateUnlockedView, SagaGateView>("gates"));
    TypeRegistry::Add(MakeTypeModule<ContinueOfferView, OutOfMovesView, BuyCatPowerView, LivesView, NoMoreLivesView,
                                     GetMoreLivesView, ReceivedLivesView, UnlimitedLivesView, LivesBar>("offers"));
    TypeRegistry::Add(
        MakeTypeModule<QXDLevelStartView, LevelStartDialog, LevelObjectiveView, LevelResultView, LevelResultPayoff,
                       HotStreakJug, MainMapButtonsView, SettingsView, SideMapButton, SideButtonsArea>(
            "views around levels"));
    TypeRegistry::Add(MakeTypeModule<IntroView, StoryIntroView, StoryOutroView>("start and story"));
    TypeRegistry::Add(MakeTypeModule<AchievementAsset, AchievementAssetPiece, AchievementsManager::PersistableState,
                                     AchievementsView, AchievementItem, AchievementsNotificationView>("achievements"));
    TypeRegistry::Add(MakeTypeModule<HighscorePanel, HighscoreCell, InboxView, InboxItem, InfoView, InfoViewPage>(
        "friends and pages"));
    TypeRegistry::Add(
        MakeTypeModule<AskForReviewView, ReviewRewardView, FeedbackKeyboardView, LikeUsManager::PersistableState,
                       LikeUsSideButton, LikeUsView>("reviews and followers"));
}
