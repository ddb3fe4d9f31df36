#include "liveops/offers/OfferTypes.h"

#include "base/TypeRegistry.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/VipManager.h"
#include "liveops/offers/bonusdrop/BonusDropViews.h"
#include "liveops/offers/hotstreak/HotStreakViews.h"
#include "liveops/offers/piggybank/PiggyBankMap.h"
#include "liveops/offers/piggybank/PiggyBankViews.h"
#include "liveops/offers/special/RewardLayout.h"
#include "liveops/offers/special/SpecialOfferSideMapButton.h"
#include "liveops/offers/special/SpecialOfferView.h"
#include "liveops/offers/vip/VipViews.h"

// Each feature adds a module of its own.
void RegisterOfferTypes() {
    TypeRegistry::Add(MakeTypeModule<VipState, VipNews, VipBox, VipProgramUnlockedView, VipProgramNotSubscriberView,
                                     VipProgramSubscriberView>("vip"));
    TypeRegistry::Add(MakeTypeModule<HotStreakInstanceCustomData, HotStreakTypeCustomData, HotStreakTierCard,
                                     HotStreakProgressView, HotStreakMapButton>("hot streak"));
    TypeRegistry::Add(
        MakeTypeModule<BonusDropManager::PersistableState, BonusDropMapButton, BonusDropInfoView>("bonus drop"));
    TypeRegistry::Add(MakeTypeModule<SpecialOfferInstanceCustomData, SpecialOfferCustomData, RewardLayout,
                                     SpecialOfferView, SpecialOfferSideMapButton>("special offers"));
    TypeRegistry::Add(
        MakeTypeModule<PiggyBankPersistableState, PiggyBankView, PiggyBankOfferView, PiggyBankTutorialView,
                       PiggyBankLevelDotIndicator, PiggyBankMapButton>("piggy bank"));
}
