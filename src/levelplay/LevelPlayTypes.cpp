#include "levelplay/LevelPlayTypes.h"

#include "base/TypeRegistry.h"
#include "inventory/InventoryTypes.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/boosters/BoosterBar.h"
#include "levelplay/boosters/BoosterLogic.h"
#include "levelplay/boosters/BuySpecialBooster.h"
#include "levelplay/boosters/CookieJar.h"
#include "levelplay/boosters/Freebies.h"
#include "levelplay/boosters/LevelBoosters.h"
#include "levelplay/boosters/OneTurnBoosters.h"
#include "levelplay/boosters/ShieldVisuals.h"
#include "levelplay/boosters/SuperAimAids.h"
#include "levelplay/boosters/TapOrAim.h"
#include "levelplay/cannon/GameCannon.h"
#include "levelplay/cannon/PowerTypes.h"
#include "levelplay/effects/BonusPieceCollectedEffect.h"
#include "levelplay/effects/HotStreakEffect.h"
#include "levelplay/effects/PaintballPieceEffect.h"
#include "levelplay/effects/SeagullEffect.h"
#include "levelplay/effects/SingleBeeEffect.h"
#include "levelplay/effects/UISkeletonTinter.h"
#include "levelplay/flow/LoseLifeConsequence.h"
#include "levelplay/flow/PauseMenu.h"
#include "levelplay/lessons/TutorialHintArrowView.h"
#include "levelplay/lessons/TutorialMessageView.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/screen/LevelEffects.h"
#include "levelplay/screen/LevelEndViews.h"
#include "levelplay/screen/PiggyBankCollector.h"
#include "levelplay/screen/scenery/Scenery.h"
#include "levelplay/session/ExperienceSettings.h"
#include "levelplay/session/FortuneCatSettings.h"
#include "levelplay/session/LevelVisuals.h"
#include "levelplay/unused/LevelStartViewExample.h"
#include "levelplay/unused/OtherEffects.h"
#include "levels/LevelTypes.h"

void RegisterLevelPlayTypes() {
    RegisterLevelTypes();
    RegisterInventoryTypes();
    RegisterPieceTypes();
    TypeRegistry::Add(
        MakeTypeModule<GameCannon, CannonOperator, CannonBallQueue, CannonTracerDots, ShotTrail>("cannon"));
    TypeRegistry::Add(
        MakeTypeModule<GameView, GlassPiggy, PiggyBankCollector, LevelCompleteSlideInView, LevelFailedView, GameHud,
                       StarMeter, BoardCamera, SavedKittens, SavedKitten, SkyBackground, WorldInstantiator, Sea,
                       Announcer, MovesPlate, LaneAnimation, WalkingKitten, KittenArea>("level screen"));
    TypeRegistry::Add(
        MakeTypeModule<LevelVisuals, ExperienceSettings, PopEffect, DriftingPointsEffect, SummaryPointsEffect,
                       AnnouncementEffect, FlyingMovesEffect, FlyingInkEffect, SavedKittenEffect, SpriteBurst,
                       SingleBeeEffect, SeagullEffect, PaintballPieceEffect, BonusPieceCollectedEffect, HotStreakEffect,
                       UISkeletonTinter>("level effects"));
    TypeRegistry::Add(
        MakeTypeModule<GroupEffect, VignetteEffect, BurningParticleEffect, FallingAntEffect, FrogHitEffect>(
            "other effects"));
    TypeRegistry::Add(MakeTypeModule<ViewWithConsequences, QuitConsequencesDisplay, LoseLifeConsequenceDisplay,
                                     PauseMenuView, QuitLevelView, LevelStartViewExample>("leaving a level"));
    TypeRegistry::Add(MakeTypeModule<TutorialHintArrowView, TutorialMessageView>("lessons"));
    TypeRegistry::Add(MakeTypeModule<CookieJar, CookieJarBoosterLogic, CookieJarFillUpBoosterLogic,
                                     TutorialFreeInstaFillBoosterLogic>("cookie jars"));
    TypeRegistry::Add(
        MakeTypeModule<BoosterButton, BoosterBar, BoosterConfirmUseView, BoosterLockedView, BuySpecialBooster, TapOrAim,
                       LevelBoosters, SuperAimAids, LensPicture, ShieldVisuals, OneTurnBoosterStampEffect,
                       BoosterMoment, FortuneCatSettings>("boosters"));
    RegisterBoosterLogics();
    TypeRegistry::Add(MakeTypeModule<FreebieExtraMovesLogic, FreebieFeedCatInstantlyLogic>("freebies"));
    RegisterPowerTypes();
}
