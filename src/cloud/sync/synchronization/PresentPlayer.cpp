#include "cloud/sync/PresentPlayer.h"

PresentPlayer::PresentPlayer(std::shared_ptr<IAccount> givenAccount, IUserSettings& settings,
                             ISynchronizationEvents& synchronization)
    : account(std::move(givenAccount)) {
    settingsSynced = settings.settingsSynced.Subscribe([this] {
        if (!account->HasValidCloudUser() || account->GetCloudUser()->cloudId == known.Id) return;
        known.Id = account->GetCloudUser()->cloudId;
        storage.Save(known);
    });
    synchronized = synchronization.synchronizationCompleted.Subscribe([this] {
        if (!std::exchange(hasSynchronized, true)) becameUpToDate.Raise();
    });
}

std::string PresentPlayer::Id() const {
    return known.Id.empty() && account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : known.Id;
}

PresentPlayerSystem PresentPlayerSystemBuilder::Build() {
    const auto& [account, settings, synchronization] = needed;
    return {std::make_shared<PresentPlayer>(account, *settings, *synchronization)};
}
