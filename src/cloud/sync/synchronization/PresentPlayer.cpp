#include "cloud/sync/PresentPlayer.h"

PresentPlayer::PresentPlayer(std::shared_ptr<IAccount> givenAccount, std::shared_ptr<IUserSettings> settings,
                             ISynchronizationEvents& synchronization)
    : account(std::move(givenAccount)), settings(std::move(settings)) {
    synchronized = synchronization.synchronizationCompleted.Subscribe([this] {
        if (!std::exchange(hasSynchronized, true)) becameUpToDate.Raise();
    });
}

std::string PresentPlayer::Id() const {
    const std::string& owner = settings->Owner();
    return owner.empty() && account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : owner;
}

PresentPlayerSystem PresentPlayerSystemBuilder::Build() {
    const auto& [account, settings, synchronization] = needed;
    return {std::make_shared<PresentPlayer>(account, settings, *synchronization)};
}
