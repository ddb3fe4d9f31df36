#include "privacy/PrivacyTypes.h"

#include "base/TypeRegistry.h"
#include "privacy/age/ConsentViews.h"

void RegisterPrivacyTypes() {
    TypeRegistry::Add(MakeTypeModule<UserConsentView, AgeInfoView, AgeInfoIncrementButton>("privacy"));
}
