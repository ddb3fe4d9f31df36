#include "liveops/offers/PiggyBankSystemBuilder.h"

#include "boot/BuilderOf.h"
#include "liveops/offers/piggybank/PiggyBankMap.h"
#include "liveops/offers/piggybank/PiggyBankProvider.h"

PiggyBankClientSystem PiggyBankClientSystemBuilder::Build() {
    const auto& [shop, playFlows] = needed;
    return {std::make_shared<PiggyBankProvider>(shop, *playFlows)};
}
template BuilderInfo BuilderOf<PiggyBankClientSystemBuilder>();

PiggyBankSystem PiggyBankSystemBuilder::Build() {
    const auto& [progression, provider, configuration, settings, inventory, analytics, map, popups, sideButtons] =
        needed;
    const auto manager = std::make_shared<PiggyBankManager>(
        PiggyBankServices{progression, provider, configuration, settings, inventory, analytics});
    const auto plugin = std::make_shared<PiggyBankMapPlugin>(manager, progression);
    map->mapPlugins.push_back(plugin);
    for (const auto& popup : MakePiggyBankPopups(manager, plugin)) popups->RegisterPopupObject(popup);
    sideButtons->Register(std::make_shared<PiggyBankMapButtons>());
    return {manager};
}
template BuilderInfo BuilderOf<PiggyBankSystemBuilder>();
