#include "game/boot/LevelWiring.h"

#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "inventory/UserCareManager.h"
#include "levelplay/boosters/Freebies.h"
#include "levelplay/screen/LevelEndViews.h"
#include "levelplay/session/SeagullManager.h"
#include "levels/IComebackReward.h"
#include "levels/LevelDatabase.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/HotStreakManager.h"
#include "liveops/offers/PiggyBankManager.h"
#include "lobby/level/LevelObjectiveView.h"
#include "lobby/offers/BuyCatPowerView.h"

LevelServices MakeLevelServices(const BuildResults& results) {
    // On the main map the level itself decides which boosters are unlocked; on other maps the player's progress on the
    // main map does.
    const auto isBoosterUnlocked = [boosters = results.Get<IBoostersForSaga>()](InventoryItem booster,
                                                                                const LevelProxy& level) {
        return dynamic_cast<MainLevelDatabase*>(level.LevelCollection().get())
                   ? boosters->IsBoosterUnlocked(booster, level.Index())
                   : boosters->IsBoosterUnlocked(booster);
    };
    const auto buyItem = [shop = results.Get<IShopViewHelper>()](std::string item, EnumeratorResult<bool> wasBought) {
        return shop->ShowBuyItemViewAndWait(item, [wasBought](bool isBought) { wasBought.value = isBought; });
    };
    const auto offerPowerRefill = [offers = ManagerRepository::Get<LevelOfferServices>()](
                                      std::string item, bool isFree, EnumeratorResult<bool> wasBought) {
        return BuyCatPowerView::Offer(*offers, std::move(item), isFree, wasBought);
    };
    const LevelSteps steps{
        .useBooster = [](std::string item,
                         Handle<GameView> screen) { return BoosterLogic::ResolveBooster(InventoryItem(item), screen); },
        .objective = LevelObjectiveView::Show,
        .gift = [settings = results.Get<IUserSettings>()](
                    Handle<GameView> screen,
                    bool wasBought) { return FreebieLogic::ResolveFreeGift(wasBought, screen, settings); },
        .celebration = LevelCompleteSlideInView::Show};
    return {.gameEvents = results.Get<IGameEventManager>(),
            .analytics = results.Get<IAnalytics>(),
            .configuration = results.Get<IConfigurationManager>(),
            .inventory = results.Get<IInventoryManager>(),
            .userCare = ManagerRepository::Get<UserCareManager>(),
            .seagull = ManagerRepository::Get<SeagullManager>(),
            .bonusDrops = results.Get<BonusDropManager>(),
            .boosters = results.Get<IBoostersForSaga>(),
            .isBoosterUnlocked = isBoosterUnlocked,
            .hasComebackReward =
                [](const LevelProxy& level) {
                    const auto reward = ManagerRepository::Find<IComebackReward>();
                    return reward && level.GetMapIdentifier() == "Main" && level.IndexPath().size() == 1 &&
                           reward->IsActiveOnLevel(level.Index());
                },
            .streakBonus =
                [streak = results.Get<HotStreakManager>()] {
                    return streak->SecondsLeft() > 0 ? streak->CurrentTierBonus() : std::vector<ItemAmount>();
                },
            .buyItem = buyItem,
            .offerPowerRefill = offerPowerRefill,
            .piggyBankProgress =
                [bank = results.Get<PiggyBankManager>()] {
                    return bank->IsActive() ? std::optional(bank->Progress()) : std::nullopt;
                },
            .makeBoard = [](LevelSession& session) -> std::unique_ptr<GameBoard> {
                const auto endless = ManagerRepository::Find<EndlessChallengeHandler>();  // it leads to levels itself
                return endless ? endless->MakeBoard(session) : nullptr;
            },
            .deliverCloudData = [data = results.Get<ICloudSynchronizableDataDistributor>()] { data->Deliver(); },
            .steps = steps};
}
