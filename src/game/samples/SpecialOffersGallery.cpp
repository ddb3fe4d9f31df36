#include "game/samples/SpecialOffersGallery.h"

#include "boot/ManagerRepository.h"
#include "cloud/client/TimeTracking.h"
#include "engine/assets/Resources.h"
#include "liveops/features/NoFeatureAssets.h"
#include "liveops/features/manager/FeatureManager.h"
#include "liveops/features/prerequisites/PrerequisitesFacade.h"
#include "liveops/offers/special/SpecialOfferView.h"
#include "runtime/FiberCtrl.h"
#include "runtime/JsonSerializer.h"
#include "shop/ShopViewHelper.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

namespace {}  // namespace

void SpecialOffersGallery::Describe(Description<SpecialOffersGallery>& type) {
    type.Extends<UIView>().Message("Next", &SpecialOffersGallery::Next);
}

void SpecialOffersGallery::ViewDidAppear() {
    const auto analytics = std::make_shared<AnalyticsMemory>();
    const auto clock = std::make_shared<VantrelDateTime>();
    const auto manager = std::make_shared<FeatureManager>(
        FeatureManagerServices{.settings = ManagerRepository::Get<IUserSettings>(),
                               .timeTracker = ManagerRepository::Get<ITimeTracker>(),
                               .deviceClock = clock,
                               .analytics = analytics,
                               .notifications = std::make_shared<LocalNotifications::NotificationList>(),
                               .prerequisites = std::make_shared<PrerequisitesFacade>(analytics, clock, TimeSpan{}),
                               .bundles = std::make_shared<NoFeatureBundles>(),
                               .files = std::make_shared<NoFeatureFiles>()});
    const auto handler =
        std::make_shared<SpecialOffersHandler>(manager, ManagerRepository::Get<IConfigurationManager>());
    manager->RegisterFeatureHandlers({handler});
    manager->ServerTimeUpdated(1000);
    std::vector<FeatureData> schedule;  // without dates: it always runs
    const Json entries = Json::Parse(Resources::LoadBytes("Gallery/SpecialOffers.json").value_or("[]"));
    for (const Json& entry : *entries.AsList())
        schedule.push_back(JsonSerializer::HashtableToObject<FeatureData>(entry).value());
    manager->OnReceiveFeaturesFromServer({.cloudAvailableFeatures = schedule});
    const auto shop = ManagerRepository::Get<ShopSystem>();
    FiberCtrl::Pool().Run(shop->store->UpdateStoreProducts({}));  // there are no prices before
    offers = AvailableSpecialOffers(manager, handler, shop->products).GetAllOffers();
    features = manager;
}

void SpecialOffersGallery::Next(UIEvent&) {
    const SpecialOffer& offer = offers.at(shown++ % offers.size());
    if (!offer.IsActivated()) offer.Activate();
    SpecialOfferView& view = SpecialOfferView::Create(offer);
    view.OnDismissButtonClicked.SubscribeForever([&view] { view.Close(false); });
    UIViewManager::Instance().ShowViewInstance(view);
}
