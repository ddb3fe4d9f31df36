#include "lobby/LobbyTypes.h"

#include "accounts/AccountTypes.h"
#include "base/TypeRegistry.h"
#include "levelplay/LevelPlayTypes.h"
#include "lobby/AchievementsViews.h"
#include "lobby/HighscorePanel.h"
#include "lobby/InfoView.h"
#include "lobby/LevelResultView.h"
#include "lobby/LivesViews.h"
#include "lobby/level/HotStreakJug.h"
#include "lobby/level/LevelObjectiveView.h"
#include "lobby/level/QXDLevelStartView.h"
#include "lobby/lives/HeartFan.h"
#include "lobby/lives/LivesBar.h"
#include "lobby/lives/UnlimitedLives.h"
#include "lobby/offers/BuyCatPowerView.h"
#include "lobby/offers/OutOfMoves.h"
#include "lobby/reviews/ReviewViews.h"
#include "lobby/unused/GetMoreLifeView.h"
#include "shop/ShopTypes.h"
#include "support/SupportTypes.h"

void RegisterLobbyTypes() {
    RegisterLevelPlayTypes();
    RegisterShopTypes();
    RegisterSupportTypes();
    RegisterAccountTypes();
    TypeRegistry::Add(
        MakeTypeModule<ContinueOfferView, OutOfMovesView, BuyCatPowerView, LivesView, NoMoreLivesView, GetMoreLivesView,
                       ReceivedLivesView, GetMoreLifeView, UnlimitedLivesView, LivesBar, HeartFan>("offers"));
    TypeRegistry::Add(MakeTypeModule<QXDLevelStartView, LevelStartDialog, LevelObjectiveView, LevelResultView,
                                     LevelResultPayoff, HotStreakJug, HighscorePanel, HighscoreCell>("around a level"));
    TypeRegistry::Add(MakeTypeModule<AchievementAsset, AchievementAssetPiece, AchievementsManager::PersistableState,
                                     AchievementsView, AchievementItem, AchievementsNotificationView>("achievements"));
    TypeRegistry::Add(
        MakeTypeModule<AskForReviewView, ReviewRewardView, FeedbackKeyboardView, InfoView, InfoViewPage>("pages"));
}
