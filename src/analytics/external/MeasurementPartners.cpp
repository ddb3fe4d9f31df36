/*
 * Remembers which source the installation is attributed to. Partners join the registry, which
 * subscribes to each of them and passes what they report to the cache. The cache stores it on the
 * device and tells its own listeners.
 */
#include "analytics/MeasurementPartners.h"

#include <algorithm>

#include "analytics/MobileMeasurementPartnerSystemBuilder.h"
#include "boot/BuilderOf.h"
#include "runtime/LocalStorage.h"

namespace {

class PersistableAttributionCache final : public IPersistableAttributionCache {
public:
    const PersistableAttribution& GetAttribution() const override { return attribution; }
    // Saves before it raises the event, so listeners that call GetAttribution already see the new
    // value, and it is stored by then.
    void SetAttribution(PersistableAttribution given) override {
        attribution = std::move(given);
        storage.Save(attribution);
        attributionChanged.Raise();
    }

private:
    // Must be declared before attribution, whose initializer loads from it.
    LocalStorageJSONObject<PersistableAttribution> storage{"MobileMeasurementPartner", "Attribution"};
    PersistableAttribution attribution = storage.Load();
};

class MobileMeasurementPartnerRegistry final : public IMobileMeasurementPartnerRegistry {
public:
    explicit MobileMeasurementPartnerRegistry(std::shared_ptr<IPersistableAttributionCache> cache)
        : cache(std::move(cache)) {}

    void Register(std::shared_ptr<IMobileMeasurementPartner> partner) override {
        // Registering the same object again does nothing; a second subscription would save and
        // announce each report twice.
        if (std::ranges::find(partners, partner) != partners.end()) return;
        // The handler holds the cache and not the registry, so it keeps working without the
        // registry. The partner must not be null.
        partner->attributionReceived.SubscribeForever(
            [cache = cache](const PersistableAttribution& attribution) { cache->SetAttribution(attribution); });
        partners.push_back(std::move(partner));
    }
    const std::vector<std::shared_ptr<IMobileMeasurementPartner>>& GetMeasurementPartners() const override {
        return partners;
    }

private:
    std::shared_ptr<IPersistableAttributionCache> cache;
    std::vector<std::shared_ptr<IMobileMeasurementPartner>> partners;
};

}  // namespace

MobileMeasurementPartnerSystem MobileMeasurementPartnerSystemBuilder::Build() {
    const auto cache = std::make_shared<PersistableAttributionCache>();
    // Both parts must get the same cache, or reports from partners wouldn't reach those who read
    // it.
    return {std::make_shared<MobileMeasurementPartnerRegistry>(cache), cache};
}
template BuilderInfo BuilderOf<MobileMeasurementPartnerSystemBuilder>();
