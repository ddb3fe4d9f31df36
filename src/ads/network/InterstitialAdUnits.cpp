#include "ads/InterstitialAdUnits.h"

#include "ads/InterstitialsAbTestSystemBuilder.h"
#include "boot/BuilderOf.h"

namespace {

class InterstitialsAbTestListener final : public AbTestListener,
                                          public IAdUnitIDsProvider,
                                          public IInterstitialAvailabilityProvider {
public:
    InterstitialsAbTestListener(std::shared_ptr<IAbTestModel> model, std::string defaultAdUnit)
        : AbTestListener(std::move(model), AbTestDefinition::Of<InterstitialsAbTestMetaData>(
                                               "InterstitialsAbTest", 1,
                                               "Different configurations and availability for Ads (Interstitials).")),
          defaultAdUnit(std::move(defaultAdUnit)) {}

    void TestReceived(const AbTest& test) override { Model().ActivateTest(test); }
    void TestEnded(const AbTest& test) override { Model().DeactivateTest(test); }

    std::string GetAdUnitId() const override {
        const auto different = FindDifference();
        return different && different->areInterstitialsEnabled ? different->androidAdUnitId : defaultAdUnit;
    }
    bool AreInterstitialsEnabled() const override {
        const auto different = FindDifference();
        return !different || different->areInterstitialsEnabled;
    }

private:
    std::optional<InterstitialsAbTestMetaData> FindDifference() const {
        const auto test = Model().GetTestForResponder(*this);
        return test && !test->group.isControlGroup ? GetMetaData<InterstitialsAbTestMetaData>() : std::nullopt;
    }

    std::string defaultAdUnit;
};

}  // namespace

InterstitialsAbTestSystem InterstitialsAbTestSystemBuilder::Build() {
    const auto& [model, constants] = needed;
    const auto listener = std::make_shared<InterstitialsAbTestListener>(
        model, constants->GetConstantValue("AD_NETWORK_INTERSTITIAL_UNIT"));
    model->RegisterAbTestResponder(listener);
    return {listener, listener};
}
template BuilderInfo BuilderOf<InterstitialsAbTestSystemBuilder>();
