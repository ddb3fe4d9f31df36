#include "cloud/sync/PresentPlayer.h"

#include "boot/BuilderOf.h"
#include "cloud/sync/PresentPlayerSystemBuilder.h"

PresentPlayer::PresentPlayer(std::shared_ptr<IAccount> givenAccount, std::shared_ptr<IUserSettings> settings,
                             ISynchronizationEvents& synchronization)
    : account(std::move(givenAccount)), settings(std::move(settings)) {
    started = synchronization.synchronizationStarted.Subscribe([this] { isRunning = true, isForSomebodyElse = false; });
    synchronized = synchronization.synchronizationCompleted.Subscribe([this] {
        isRunning = false;
        if (!std::exchange(isForSomebodyElse, false)) HasHeard();
    });
    userChanged = account->userChanged.Subscribe([this](const std::optional<CloudUser>& user) {
        if (!user) return HasHeard();  // nobody is left to wait for
        hasSynchronized = false;
        isForSomebodyElse = isRunning;
        // A user whom the backend registers late doesn't sign in any more. The map joins his settings instead, and then
        // raises this event.
        joined = this->settings->settingsSynced.Subscribe([this] {
            if (!hasSynchronized && hearing->IsTerminated()) hearing->Start(Hear());
        });
    });
    signedIn = account->loggedIn.Subscribe([this] { hearing->Start(Hear()); });
}

void PresentPlayer::HasHeard() {
    if (!std::exchange(hasSynchronized, true)) becameUpToDate.Raise();
}

Routine PresentPlayer::Hear() {
    co_yield settings->SyncUserSettingsAndWaitForFinish();
    HasHeard();
}

std::string PresentPlayer::Id() const {
    const std::string& owner = settings->Owner();
    return owner.empty() && account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : owner;
}

PresentPlayerSystem PresentPlayerSystemBuilder::Build() {
    const auto& [account, settings, synchronization] = needed;
    return {std::make_shared<PresentPlayer>(account, settings, *synchronization)};
}
template BuilderInfo BuilderOf<PresentPlayerSystemBuilder>();
