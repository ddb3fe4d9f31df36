#include "game/samples/PiggyBankGallery.h"

#include "boot/ManagerRepository.h"
#include "inventory/IInventoryManager.h"
#include "liveops/offers/piggybank/PiggyBankProvider.h"

void PiggyBankGallery::Describe(Description<PiggyBankGallery>& type) {
    type.Extends<UIView>()
        .Message("LockedClicked", &PiggyBankGallery::LockedClicked)
        .Message("PaidClicked", &PiggyBankGallery::PaidClicked)
        .Message("FreeClicked", &PiggyBankGallery::FreeClicked)
        .Message("OfferClicked", &PiggyBankGallery::OfferClicked)
        .Message("TutorialClicked", &PiggyBankGallery::TutorialClicked);
}

// The store names its prices.
void PiggyBankGallery::ViewDidAppear() {
    fiber->Start(ManagerRepository::Get<ShopSystem>()->store->UpdateStoreProducts({}));
}

std::shared_ptr<PiggyBankManager> PiggyBankGallery::MakeBank(int coins, int levelsToFreeOpening) const {
    IPlayFlowEvents noLevels;
    const PiggyBankServices services{
        .progression = ManagerRepository::Get<IMainProgression>(),
        .provider = std::make_shared<PiggyBankProvider>(ManagerRepository::Get<ShopSystem>(), noLevels),
        .configuration = ManagerRepository::Get<IConfigurationManager>(),
        .settings = ManagerRepository::Get<IUserSettings>(),
        .inventory = ManagerRepository::Get<IInventoryManager>(),
        .analytics = std::make_shared<AnalyticsMemory>()};
    const auto config = services.configuration->GetConfig<PiggyBankConfig>();
    services.settings->GetSettings<PiggyBankPersistableState>() = {
        .StartingLevel = 1,
        .FreeOpenLevel =
            services.progression->GetFarthestUnlockedLevelHumanNumber() + levelsToFreeOpening - config->Interval,
        .TutorialShown = true};
    services.inventory->SetAmount(InventoryItem::PiggyBankCoin, coins, {});
    return std::make_shared<PiggyBankManager>(services);
}

void PiggyBankGallery::ShowBank(int coins, int levelsToFreeOpening) {
    fiber->Start(MakeBank(coins, levelsToFreeOpening)->RunPiggyBankViewController());
}
void PiggyBankGallery::OfferClicked() { fiber->Start(MakeBank(0, 6)->RunPiggyBankOfferViewController()); }
void PiggyBankGallery::TutorialClicked() { fiber->Start(MakeBank(0, 6)->RunPiggyBankTutorialViewController()); }
