#include "ads/AdsTypes.h"

#include "ads/network/AdTransitionView.h"
#include "base/TypeRegistry.h"

void RegisterAdsTypes() { TypeRegistry::Add(MakeTypeModule<AdTransitionView>("ads")); }
