#include "cloud/sync/AbTestSystemBuilder.h"

#include "boot/BuilderOf.h"
#include "cloud/sync/abtests/AbTestModel.h"
#include "cloud/sync/abtests/ServerAbTests.h"

namespace {

class AbTestCloudSynchronizable final : public CloudSynchronizable<void> {
public:
    explicit AbTestCloudSynchronizable(std::shared_ptr<IAbTestModel> model) : model(std::move(model)) {}
    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::Device; }
    Routine Synchronize() override { return model->RefreshAbTests(); }

private:
    std::shared_ptr<IAbTestModel> model;
};

}  // namespace

AbTestSystem AbTestSystemBuilder::Build() {
    const auto& [analytics, targeting, responseEvents, metaData, userSettings, requestFactory, synchronizer] = needed;
    const auto store = std::make_shared<AbTestStore>(userSettings->GetUserSettings<ActiveTestsPersistableState>());
    const auto model = std::make_shared<AbTestModel>(store, requestFactory, targeting, analytics);
    synchronizer->RegisterCloudSynchronizable(std::make_shared<AbTestCloudSynchronizable>(model));

    const auto serverTests = std::make_shared<ServerAbTests>(store, analytics);
    metaData->RegisterProvider(
        "abTests", {"/game/*/scheduled-features/*", "/game/*/asset-bundles/*", "/game/*/configuration/*"},
        [serverTests](const std::string& endpoint) { return serverTests->TellTestsOf(endpoint); });
    metaData->RegisterProvider("abTests", {"/game/v1/user-support-conversations/submit"},
                               [serverTests](const std::string&) { return serverTests->TellAllTests(); });
    responseEvents->metaDataReceived.SubscribeForever([serverTests](const Json& table, const std::string& endpoint) {
        serverTests->MetaDataReceived(table, endpoint);
    });
    return {model};
}
template BuilderInfo BuilderOf<AbTestSystemBuilder>();
