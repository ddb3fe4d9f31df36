#include "game/samples/SpecialOffersGallery.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "liveops/features/manager/FeatureManager.h"
#include "liveops/offers/special/SpecialOfferView.h"
#include "runtime/FiberCtrl.h"
#include "runtime/JsonSerializer.h"
#include "shop/ShopViewHelper.h"
#include "ui/UIViewManager.h"

void SpecialOffersGallery::Describe(Description<SpecialOffersGallery>& type) {
    type.Extends<UIView>()
        .Message("NextOnButton", &SpecialOffersGallery::NextOnButton)
        .Message("NextBeside", &SpecialOffersGallery::NextBeside);
}

void SpecialOffersGallery::ViewDidAppear() {
    const auto manager = ManagerRepository::Get<FeatureManager>();
    const auto handler =
        std::make_shared<SpecialOffersHandler>(manager, ManagerRepository::Get<IConfigurationManager>());
    manager->RegisterFeatureHandlers({handler});
    manager->ServerTimeUpdated(1000);
    std::vector<FeatureData> schedule;  // offers without dates always run
    const Json entries = Json::Parse(Resources::LoadBytes("Gallery/SpecialOffers.json").value_or("[]"));
    for (const Json& entry : *entries.AsList())
        schedule.push_back(JsonSerializer::HashtableToObject<FeatureData>(entry).value());
    manager->OnReceiveFeaturesFromServer({.cloudAvailableFeatures = schedule});
    const auto shop = ManagerRepository::Get<ShopSystem>();
    FiberCtrl::Pool().Run(shop->store->UpdateStoreProducts({}));  // there are no prices before
    offers = AvailableSpecialOffers(manager, handler, shop->products).GetAllOffers();
    features = manager;
}

void SpecialOffersGallery::ShowNext(SpecialOfferTemplate wanted) {
    const auto isWanted = [&](const SpecialOffer& offer) {
        return offer.GetMetaData()->Overview.SpecialOfferTemplate == wanted;
    };
    std::ranges::rotate(offers, std::ranges::find_if(offers, isWanted));
    const SpecialOffer offer = offers.front();
    std::ranges::rotate(offers, std::next(offers.begin()));
    if (!offer.IsActivated()) offer.Activate();
    SpecialOfferView& view = SpecialOfferView::Create(offer);
    view.OnDismissButtonClicked.SubscribeForever([&view] { view.Close(false); });
    UIViewManager::Instance().ShowViewInstance(view);
}
