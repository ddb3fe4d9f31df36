#include "liveops/offers/OfferTypes.h"

#include "base/TypeRegistry.h"

// Each feature adds a module of its own.
void RegisterOfferTypes() {}
