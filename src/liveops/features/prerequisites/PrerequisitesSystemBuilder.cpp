#include "liveops/features/prerequisites/PrerequisitesFacade.h"

PrerequisitesSystem PrerequisitesSystemBuilder::Build() {
    const auto& [analytics, expiration] = needed;
    return {std::make_shared<PrerequisitesFacade>(analytics, std::make_shared<VantrelDateTime>(),
                                                  expiration->AssetExpirationTime)};
}

class PrerequisiteResolvement final : public CloudSynchronizable<void> {
public:
    explicit PrerequisiteResolvement(std::shared_ptr<IPrerequisites> prerequisites)
        : prerequisites(std::move(prerequisites)) {}

    // Not while it still does.
    void Resolve() {
        if (fiber->IsTerminated()) fiber->Start(prerequisites->ResolvePrerequisites());
    }

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::None; }
    SynchronizationFrequency GetSynchronizationFrequency() const override { return SynchronizationFrequency::Resume; }
    Routine Synchronize() override {
        Resolve();
        co_return;
    }

private:
    std::shared_ptr<IPrerequisites> prerequisites;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

PrerequisiteClientSystem PrerequisiteClientSystemBuilder::Build() {
    const auto& [prerequisites, lifeCycle, synchronizer] = needed;
    const auto resolvement = std::make_shared<PrerequisiteResolvement>(prerequisites);
    lifeCycle->bootCompleted.SubscribeForever([resolvement] { resolvement->Resolve(); });
    lifeCycle->applicationWillEnterForeground.SubscribeForever([resolvement] { resolvement->Resolve(); });
    synchronizer->RegisterCloudSynchronizable(resolvement);
    return {resolvement};
}
