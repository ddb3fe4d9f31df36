#include "ads/InterstitialAdUnits.h"

#include "ads/InterstitialsAbTestSystemBuilder.h"
#include "boot/BuilderOf.h"

namespace {

class InterstitialsAbTestListener final : public AbTestListener, public IAdUnitIDsProvider {
public:
    InterstitialsAbTestListener(std::shared_ptr<IAbTestModel> model, std::string defaultAdUnit)
        : AbTestListener(std::move(model), AbTestDefinition::Of<InterstitialsAbTestMetaData>(
                                               "InterstitialsAbTest", 1,
                                               "Different configurations and availability for Ads (Interstitials).")),
          defaultAdUnit(std::move(defaultAdUnit)) {}

    void TestReceived(const AbTest& test) override { Model().ActivateTest(test); }
    void TestEnded(const AbTest& test) override { Model().DeactivateTest(test); }

    std::string GetAdUnitId() const override {
        const auto test = Model().GetTestForResponder(*this);
        const auto different =
            test && !test->group.isControlGroup ? GetMetaData<InterstitialsAbTestMetaData>() : std::nullopt;
        return different && different->areInterstitialsEnabled ? different->androidAdUnitId : defaultAdUnit;
    }

private:
    std::string defaultAdUnit;
};

}  // namespace

InterstitialsAbTestSystem InterstitialsAbTestSystemBuilder::Build() {
    const auto& [model, constants] = needed;
    const auto listener = std::make_shared<InterstitialsAbTestListener>(
        model, constants->GetConstantValue("AD_NETWORK_INTERSTITIAL_UNIT"));
    model->RegisterAbTestResponder(listener);
    return {listener};
}
template BuilderInfo BuilderOf<InterstitialsAbTestSystemBuilder>();
