#include "liveops/features/prerequisites/PrerequisitesFacade.h"

#include "boot/BuilderOf.h"
#include "liveops/features/PrerequisiteClientSystemBuilder.h"
#include "liveops/features/PrerequisitesSystemBuilder.h"

PrerequisitesSystem PrerequisitesSystemBuilder::Build() {
    const auto& [analytics, expiration] = needed;
    return {std::make_shared<PrerequisitesFacade>(analytics, std::make_shared<VantrelDateTime>(),
                                                  expiration->AssetExpirationTime)};
}
template BuilderInfo BuilderOf<PrerequisitesSystemBuilder>();

namespace {

// Files that are fetched by their URL.
class UrlCachingPrerequisiteResolver final : public IPrerequisiteResolver {
public:
    explicit UrlCachingPrerequisiteResolver(std::shared_ptr<IUrlCacher> cacher) : cacher(std::move(cacher)) {}

    std::string_view GetId() const override { return "url-cacher-prerequisite-resolver"; }
    const std::type_info& PrerequisiteType() const override { return typeid(UrlCacherPrerequisite); }
    bool IsFulfilled(const Prerequisite& prerequisite) const override {
        return !prerequisite.GetIdentifier().empty() && cacher->IsCached(prerequisite.GetIdentifier());
    }
    Routine Resolve(std::shared_ptr<Prerequisite> prerequisite, EnumeratorResult<bool> isSuccessful) override {
        if (!prerequisite->GetIdentifier().empty()) co_yield cacher->Cache(prerequisite->GetIdentifier(), isSuccessful);
    }
    void DeleteAsset(const std::string& identifier) override { cacher->Delete(cacher->GetCachePath(identifier)); }
    std::any LoadAsset(const Prerequisite& prerequisite) const override {
        return cacher->LoadTextureFromCache(prerequisite.GetIdentifier());
    }

private:
    std::shared_ptr<IUrlCacher> cacher;
};

class PrerequisiteResolvement final : public CloudSynchronizable<void> {
public:
    explicit PrerequisiteResolvement(std::shared_ptr<IPrerequisites> prerequisites)
        : prerequisites(std::move(prerequisites)) {}

    // Starts resolving, unless that is still running.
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

}  // namespace

PrerequisiteClientSystem PrerequisiteClientSystemBuilder::Build() {
    const auto& [prerequisites, lifeCycle, synchronizer, cachers] = needed;
    prerequisites->Register(std::make_shared<UrlCachingPrerequisiteResolver>(cachers->Create("prerequisites")));
    const auto resolvement = std::make_shared<PrerequisiteResolvement>(prerequisites);
    lifeCycle->bootCompleted.SubscribeForever([resolvement] { resolvement->Resolve(); });
    lifeCycle->applicationWillEnterForeground.SubscribeForever([resolvement] { resolvement->Resolve(); });
    synchronizer->RegisterCloudSynchronizable(resolvement);
    return {};
}
template BuilderInfo BuilderOf<PrerequisiteClientSystemBuilder>();
