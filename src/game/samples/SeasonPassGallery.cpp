#include "game/samples/SeasonPassGallery.h"

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/GameItemsSystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "liveops/features/manager/FeatureManager.h"
#include "liveops/seasonpass/views/SeasonPassViews.h"
#include "runtime/FiberCtrl.h"
#include "shop/ShopViewHelper.h"

namespace {

// A shop that gives everything at once and charges nothing.
class GenerousShop final : public ShopItemPurchasing::IShop {
public:
    explicit GenerousShop(std::shared_ptr<ISupportedGameItemsRegistry> goods) : goods(std::move(goods)) {}
    bool Purchase(ShopItemPurchasing::PurchaseDTO purchase, std::string tag, Callback done) override {
        goods->GiveItems(purchase.gameItems, PurchaseInfoDto{.AnalyticsTag = std::move(tag)});
        done();
        return true;
    }
    void DistributeCompletedPurchases() override {}

private:
    std::shared_ptr<ISupportedGameItemsRegistry> goods;
};

class SampleInventory final : public ISupportedGameItems {
public:
    bool IsItemSupported(const GameItem& item) const override { return item.ItemType == "Inventory"; }
    void GiveItems(const std::vector<GameItem>& items, const std::optional<PurchaseInfoDto>&) override {
        for (const GameItem& item : items) {
            if (IsItemSupported(item))
                ManagerRepository::Get<IInventoryManager>()->Add(InventoryItem(item.ItemId), item.Amount, {});
        }
    }
};

}  // namespace

void SeasonPassGallery::Describe(Description<SeasonPassGallery>& type) {
    using Gallery = SeasonPassGallery;
    type.Extends<UIView>().Message("AddPoints", &Gallery::AddPoints).Message("BeginAnew", &Gallery::BeginAnew);
    type.Message("ShowMainView", &Gallery::ShowMainView).Message("ShowIntro", &Gallery::ShowIntro);
    type.Message("ShowBuyPass", &Gallery::ShowBuyPass).Message("ShowThanks", &Gallery::ShowThanks);
    type.Message("ShowReminder", &Gallery::ShowReminder).Message("ShowInfo", &Gallery::ShowInfo);
    type.Message("ShowPointsInfo", &Gallery::ShowPointsInfo).Message("ShowUpdate", &Gallery::ShowUpdate);
    type.Message("ShowEnded", &Gallery::ShowEnded);
}

void SeasonPassGallery::ViewDidAppear() {
    const auto analytics = std::make_shared<AnalyticsMemory>();
    const auto settings = ManagerRepository::Get<IUserSettings>();
    const auto manager = ManagerRepository::Get<FeatureManager>();
    const auto goods = GameItemsSystemBuilder({analytics}).Build().supportedGameItemsRegistry;
    const auto shop = ManagerRepository::Get<ShopSystem>();
    IPlayFlowEvents noLevels;
    season = MakeSeasonPass({.features = manager,
                             .settings = settings,
                             .inventory = ManagerRepository::Get<IInventoryManager>(),
                             .levels = ManagerRepository::Get<IMainProgression>(),
                             .shop = std::make_shared<GenerousShop>(goods),
                             .products = shop->products,
                             .configuration = ManagerRepository::Get<IConfigurationManager>()},
                            noLevels);
    goods->RegisterSupportedGameItems(std::make_shared<SampleInventory>());
    goods->RegisterSupportedGameItems(
        std::make_shared<SeasonPassSupportedGameItems>(season.handler, season.activation, season.progression));
    manager->RegisterFeatureHandlers({});
    manager->ServerTimeUpdated(1000);
    auto planned = JsonSerializer::HashtableToObject<std::vector<FeatureData>>(
        Json::Parse(Resources::LoadBytes("Gallery/SeasonPass.json").value_or("[]")));
    planned->at(0).EndUnixTime = 1000 + 3 * 86400;
    manager->OnReceiveFeaturesFromServer({.cloudAvailableFeatures = *planned});
    season.handler->ActivateFeature();
    season.progression->OnPointsAdded(320);
    FiberCtrl::Pool().Run(shop->store->UpdateStoreProducts({}));  // there are no prices before
    screens = std::make_shared<SeasonPassViews>(
        season, ManagerRepository::Get<IConfigurationManager>(),
        SeasonPassViews::Services{.account = ManagerRepository::Get<IAccount>(),
                                  .tooltips = std::make_shared<AnalyticsTooltipListener>(analytics)});
}

void SeasonPassGallery::BeginAnew() {
    *season.handler->GetFeatureInstanceCustomData() = {};
    season.progression->Store();
}

void SeasonPassGallery::ShowMainView() { fiber->Start(screens->ShowMainView(nullptr, {})); }
void SeasonPassGallery::ShowIntro() { fiber->Start(screens->ShowIntro(nullptr)); }
void SeasonPassGallery::ShowBuyPass() { fiber->Start(screens->ShowBuyPass({})); }
void SeasonPassGallery::ShowThanks() { fiber->Start(screens->ShowPurchaseReward(nullptr)); }
void SeasonPassGallery::ShowReminder() { fiber->Start(screens->ShowReminderIfDue(nullptr, {})); }
void SeasonPassGallery::ShowInfo() { fiber->Start(screens->ShowInfo()); }
void SeasonPassGallery::ShowPointsInfo() { fiber->Start(screens->ShowPointsInfo()); }
void SeasonPassGallery::ShowUpdate() { fiber->Start(screens->ShowUpdateToPlay()); }
void SeasonPassGallery::ShowEnded() { fiber->Start(screens->ShowEnded(nullptr, {})); }
