#include "cloud/sync/UserSettingsSystemBuilder.h"

#include "boot/BuilderOf.h"
#include "cloud/sync/settings/UserSettingsCloudSynchronizer.h"

namespace {

// Takes part in every run, so that other devices see soon what has changed here.
class UserSettingsSynchronizer final : public CloudSynchronizable<void> {
public:
    explicit UserSettingsSynchronizer(std::shared_ptr<IUserSettingsCloudSynchronizer> synchronizer)
        : synchronizer(std::move(synchronizer)) {}
    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::User; }
    SynchronizationFrequency GetSynchronizationFrequency() const override { return SynchronizationFrequency::Resume; }
    Routine Synchronize() override { return synchronizer->Synchronize(EnumeratorResult<bool>()); }

private:
    std::shared_ptr<IUserSettingsCloudSynchronizer> synchronizer;
};

}  // namespace

UserSettingsSystem UserSettingsSystemBuilder::Build() {
    const auto& [requestFactory, friends, account, lifeCycle, cloudSynchronizer, initialization, views, systemInfo,
                 analytics, deletion] = needed;
    const auto compatibility = std::make_shared<SettingsCompatibility>(views, systemInfo);
    const auto synchronizer = std::make_shared<UserSettingsCloudSynchronizer>(requestFactory, account, compatibility,
                                                                              views, systemInfo, analytics);
    const auto settings = std::make_shared<UserSettingsManager>(0, friends, synchronizer, *initialization);
    synchronizer->SetStore(settings);
    account->leaving.Register([weak = std::weak_ptr(synchronizer)] {
        const auto present = weak.lock();
        return present ? present->Upload() : Routine();
    });
    deletion->userDeleted.SubscribeForever(
        [settings](const CloudUser& user) { settings->ForgetPlayer(user.PlayerId()); });
    lifeCycle->bootCompleted.SubscribeForever([compatibility] { compatibility->CheckVersion(); });
    lifeCycle->applicationWillEnterForeground.SubscribeForever([synchronizer, settings] {
        synchronizer->BeginSession();
        settings->SyncUserSettings();  // the cloud synchronizer leaves out a run while an older one is under way
    });
    cloudSynchronizer->RegisterCloudSynchronizable(std::make_shared<UserSettingsSynchronizer>(synchronizer));
    return {settings, synchronizer, std::make_shared<UserSettingsGetterFactory>(settings), compatibility};
}
template BuilderInfo BuilderOf<UserSettingsSystemBuilder>();
