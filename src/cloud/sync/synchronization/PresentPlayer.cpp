#include "cloud/sync/PresentPlayer.h"

PresentPlayer::PresentPlayer(std::shared_ptr<IAccount> givenAccount, std::shared_ptr<IUserSettings> settings,
                             ISynchronizationEvents& synchronization)
    : account(std::move(givenAccount)), settings(std::move(settings)) {
    synchronized = synchronization.synchronizationCompleted.Subscribe([this] { HasHeard(); });
    userChanged = account->userChanged.Subscribe(
        [this](const std::optional<CloudUser>& user) { hasSynchronized = hasSynchronized && !user; });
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
