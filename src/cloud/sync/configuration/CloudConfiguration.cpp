#include "cloud/sync/CloudConfigurationSystemBuilder.h"

#include "boot/BuilderOf.h"
#include "cloud/client/ContentRecords.h"
#include "runtime/VantrelLogger.h"

namespace {

// Fetches the configuration as a whole document, which is used from the next delivery on.
class ConfigurationSynchronizer final : public CloudSynchronizable<Json> {
public:
    ConfigurationSynchronizer(std::shared_ptr<RequestFactory> requestFactory,
                              std::shared_ptr<TargetingParametersHandler> targeting,
                              std::shared_ptr<IConfigurationRepository> repository,
                              std::shared_ptr<IConfigurationUpdateController> updateController)
        : requestFactory(std::move(requestFactory)),
          targeting(std::move(targeting)),
          repository(std::move(repository)),
          updateController(std::move(updateController)) {}

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::Device; }
    SynchronizationFrequency GetSynchronizationFrequency() const override { return SynchronizationFrequency::Resume; }

    Routine Synchronize(EnumeratorResult<std::optional<Json>> result) override {
        const auto request = requestFactory->Make(
            CreateConfigurationGetRequest,
            {.version = repository->GetVersion(), .targetingParameters = targeting->GetTargetingParameters()},
            RequestPriority::Default);
        co_yield request->Execute();
        const auto& response = request->GetResponse();
        if (!response.WasSuccessful()) co_return;
        const Json& document = response.GetResult().configuration;
        if (document.AsTable() && document.AsTable()->Count() > 0)
            result.value = document;
        else if (response.GetReturnCode() != ReturnCode::NoErrorAlreadyLatestVersion)
            VantrelLogger::Error("CloudConfiguration",
                                 [] { return "Was expecting newer configuration but it was null"; });
    }
    void OnNewData(const Json& document) override { updateController->UpdateRepository(document); }

private:
    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<TargetingParametersHandler> targeting;
    std::shared_ptr<IConfigurationRepository> repository;
    std::shared_ptr<IConfigurationUpdateController> updateController;
};

}  // namespace

CloudConfigurationSystem CloudConfigurationSystemBuilder::Build() {
    const auto& [synchronizer, requestFactory, targeting, repository, updateController] = needed;
    constexpr int firstOfAll = 10;
    synchronizer->RegisterCloudSynchronizable(
        std::make_shared<ConfigurationSynchronizer>(requestFactory, targeting, repository, updateController),
        firstOfAll);
    return {};
}
template BuilderInfo BuilderOf<CloudConfigurationSystemBuilder>();
