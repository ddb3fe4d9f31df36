/*
 * Opens a real level and uses each booster template on it in turn, round after round, until the
 * level's view is gone. Begin gathers the services that the level needs and opens the view; Show
 * then runs as a fiber and feeds the boosters to that view.
 */
#include "game/samples/BoostersGallery.h"

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/boosters/BoosterLogic.h"
#include "platform/Configuration.h"
#include "runtime/FiberHelper.h"
#include "shop/IShopManager.h"
#include "ui/UIViewManager.h"

Handle<GameView> BoostersGallery::Begin() const {
    // Each booster counts as unlocked here, whatever the progress of the player.
    LevelServices services{.isBoosterUnlocked = [](InventoryItem, const LevelProxy&) { return true; }};
    // This and the next two services are filled in just when their managers are registered, so the
    // level also opens in a smaller setup.
    if (ManagerRepository::Has<IConfigurationManager>())
        services.configuration = ManagerRepository::Get<IConfigurationManager>();
    if (ManagerRepository::Has<IInventoryManager>()) services.inventory = ManagerRepository::Get<IInventoryManager>();
    if (ManagerRepository::Has<IShopViewHelper>()) {
        // The shop view reports through a callback, while the level waits on a routine; the
        // callback passes the answer on in wasBought.
        services.buyItem = [](std::string item, EnumeratorResult<bool> wasBought) {
            return ManagerRepository::Get<IShopViewHelper>()->ShowBuyItemViewAndWait(
                item, [wasBought](bool isBought) { wasBought.value = isBought; });
        };
    }
    services.steps.useBooster = [](std::string item, Handle<GameView> screen) {
        return BoosterLogic::ResolveBooster(InventoryItem(item), screen);
    };
    // The services are moved into the session, so they must be complete by now.
    const auto session = std::make_shared<LevelSession>(LevelProxy("Main", {level}), std::move(services));
    return UIViewManager::Instance().ShowView<GameView>(session).View();
}

Routine BoostersGallery::Show() {
    const Handle<GameView> screen = Begin();
    co_yield FiberHelper::Wait(4);
    while (screen) {
        // The templates are listed anew in each round, and each booster runs to its end before the
        // pause and the next one.
        for (const std::string& path : Resources::ListTemplates("Boosters/")) {
            co_yield BoosterLogic::ResolveBooster(Resources::LoadTemplate(path), screen);
            co_yield FiberHelper::Wait(1.5f);
        }
        // The view may have been closed during the waits, and its session is reached through it.
        if (!screen) break;
        LevelSession& session = screen->Session();
        // Shield and super aim would otherwise last into the next round, which should start
        // without them.
        session.DeactivateShield();
        session.Cannon()->DeactivateSuperAim();
    }
}
