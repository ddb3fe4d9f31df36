#include "liveops/offers/PiggyBankSystemBuilder.h"

#include "liveops/offers/piggybank/PiggyBankMap.h"
#include "liveops/offers/piggybank/PiggyBankProvider.h"

PiggyBankClientSystem PiggyBankClientSystemBuilder::Build() {
    const auto& [shop, products, playFlows] = needed;
    return {std::make_shared<PiggyBankProvider>(shop, products, *playFlows)};
}

std::shared_ptr<PiggyBankManager> PiggyBankSystemBuilder::Build(PiggyBankServices services, MapFacade& map,
                                                                IMapPopupManager& popups,
                                                                ISideMapButtonControllerProviderRegistry& sideButtons) {
    const auto progression = services.progression;
    const auto manager = std::make_shared<PiggyBankManager>(std::move(services));
    const auto plugin = std::make_shared<PiggyBankMapPlugin>(manager, progression);
    map.mapPlugins.push_back(plugin);
    popups.RegisterPopupObject(std::make_shared<PiggyBankTutorialPopup>(manager, plugin));
    popups.RegisterPopupObject(std::make_shared<PiggyBankFreeOpenPopup>(manager, plugin));
    sideButtons.Register(std::make_shared<PiggyBankMapButtons>());
    return manager;
}
