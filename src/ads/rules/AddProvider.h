#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "base/Errors.h"
#include "base/Lists.h"

// The highest priority is asked first; among equals, who came first.
template <class Provider>
void AddProvider(std::vector<std::shared_ptr<Provider>>& providers, std::shared_ptr<Provider> provider) {
    if (Contains(providers, provider)) Fail("Provider {} already registered", provider->AdProviderDisplayName());
    const auto place =
        std::ranges::find_if(providers, [&](const auto& other) { return other->Priority() < provider->Priority(); });
    providers.insert(place, std::move(provider));
}
