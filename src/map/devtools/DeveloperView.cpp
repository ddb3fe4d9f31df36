#include "map/devtools/DeveloperView.h"

#include "boot/FlowStack.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/UserSettings.h"
#include "engine/scene/Scene.h"
#include "inventory/BoosterMetaData.h"
#include "inventory/GimmeView.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "map/GateManager.h"
#include "map/MainMapFlow.h"
#include "map/avatars/PlayerAvatarMapLocation.h"
#include "map/hud/MainMapButtonsView.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/UIViewManager.h"

namespace {

constexpr const char* cause = "cheat";

std::shared_ptr<IInventoryManager> Inventory() { return ManagerRepository::Get<IInventoryManager>(); }

}  // namespace

void DeveloperView::Describe(Description<DeveloperView>& type) {
    type.Extends<UIView>()
        .Message("ButtonCloseClicked", &UIView::CloseWith<0>)
        .Message("UseOneLifeClicked", &DeveloperView::UseOneLifeClicked)
        .Message("AddCoinsClicked", &DeveloperView::AddCoinsClicked)
        .Message("AddFortuneCookieClicked", &DeveloperView::AddFortuneCookieClicked)
        .Message("AddBoostersClicked", &DeveloperView::AddBoostersClicked)
        .Message("ShowGimme", &DeveloperView::ShowGimme)
        .Message("ResetGateTimer", &DeveloperView::ResetGateTimer)
        .Message("ClearPlayerPrefs", &DeveloperView::ClearPlayerPrefs)
        .Message("HideButtonLayer", &DeveloperView::HideButtonLayer);
}

// Takes a life. A player who has none gets twice as many as would come back by themselves.
void DeveloperView::UseOneLifeClicked() {
    if (Inventory()->Lives() > 0)
        Inventory()->Consume(InventoryItem::Life, 1, cause);
    else
        Inventory()->SetAmount(InventoryItem::Life,
                               2 * ManagerRepository::Get<ILivesManager>()->LifeRegenerationMaxCount(), cause);
    ManagerRepository::Get<IUserSettings>()->SyncUserSettings();
}

void DeveloperView::AddCoinsClicked() { Inventory()->AddCoins(100, cause); }
void DeveloperView::AddFortuneCookieClicked() { Inventory()->Add(InventoryItem::BonusDrop, 15, cause); }

void DeveloperView::AddBoostersClicked() {
    std::vector<ItemAmount> boosters;
    for (const auto& booster : Inventory()->GetAllMetaDataOf<BoosterMetaData>()) boosters.push_back({booster->Id(), 5});
    Inventory()->Add(boosters, cause);
}

void DeveloperView::ShowGimme() { UIViewManager::Instance().ShowView<GimmeView>(); }
void DeveloperView::ResetGateTimer() { ManagerRepository::Get<GateManager>()->Developer_SetTimerNow(); }
void DeveloperView::ClearPlayerPrefs() { VantrelPlayerPrefs::DeleteAll(); }

// For pictures of the bare map.
void DeveloperView::HideButtonLayer() {
    if (auto* buttons = UIViewManager::Instance().FindView<MainMapButtonsView>()) buttons->Close(0);
    auto* location = Scene::Current().FindFirst<PlayerAvatarMapLocation>();
    if (!location) return;
    location->Owner().SetActive(false);
    const auto map = ManagerRepository::Get<IFlowStack>()->Find<MainMapFlow>();
    MapAvatar* me = map ? map->MapContent().Avatars().GetMeAvatar() : nullptr;
    if (me) me->Owner().SetActive(false);
}
