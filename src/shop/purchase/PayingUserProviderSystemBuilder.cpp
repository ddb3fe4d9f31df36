#include "shop/PayingUserProviderSystemBuilder.h"

#include "boot/BuilderOf.h"

PayingUserProviderSystem PayingUserProviderSystemBuilder::Build() {
    return {std::make_shared<AdsPayingUserProvider>(std::get<0>(needed))};
}
template BuilderInfo BuilderOf<PayingUserProviderSystemBuilder>();
