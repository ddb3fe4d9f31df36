#include "support/game/BackupRestorer.h"

#include "analytics/ClientErrorEvent.h"
#include "cloud/client/UserSupportRecords.h"
#include "inventory/InventoryManager.h"
#include "levels/LevelDatabase.h"
#include "levels/MainProgressionManager.h"
#include "runtime/FiberCtrl.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace UserSupport {

namespace {

// The game that a letter contains. Null when it isn't whole, because restoring an empty document would delete
// everything.
Json ReadBackup(const Message& message) {
    const Json document = message.backup ? Json::Parse(message.backup->data) : Json();
    const Json& settings = document["privateSettings"];
    const bool isWhole =
        settings["in"]["it"].AsTable() && settings["le"].AsTable() && document["publicSettings"].AsTable();
    return isWhole ? document : Json();
}

template <class Event>
Event About(const UserSupportMessageDTO& message) {
    Event event;
    event.MessageId = message.id;
    event.LastModified = message.backup ? message.backup->lastModified : "";
    return event;
}

}  // namespace

// ---- What the player compares

int BackupRestorer::GetReachedLevel(int farthestCompletedLevelId) const {
    const auto database = services.progression->GetDatabase();
    // The older game may come from a map with more levels than this one.
    const int last = database ? database->NumberOfAvailableLevels() - 1 : -1;
    return services.progression->GetHumanNumberFromLevelIndex(std::min(farthestCompletedLevelId, last)) + 1;
}

BackupSummary BackupRestorer::GetCurrentUserSettingsDetails() const {
    const auto& progress = services.settings->GetSettings<MainProgressionManager::PersistableState>();
    return {GetReachedLevel(progress.farthestCompletedLevelId), services.inventory->Coins()};
}

std::optional<BackupSummary> BackupRestorer::GetNewBackupSummary(const Message& message) const {
    const Json document = ReadBackup(message);
    if (document.IsNull()) {
        services.analytics->LogEvent(ClientErrorEvent::Here("UserSupport.ApplyBackupFailed"));
        return std::nullopt;
    }
    const auto progress = IUserSettings::GetSettingsFromRawData<MainProgressionManager::PersistableState>(document);
    const auto inventory = IUserSettings::GetSettingsFromRawData<InventoryManager::PersistableState>(document);
    const auto coins = inventory.items.find(InventoryItem::Coin.Text());
    return BackupSummary{GetReachedLevel(progress.farthestCompletedLevelId),
                         coins == inventory.items.end() ? 0 : std::max(coins->second, 0)};
}

// ---- Taking it over

bool BackupRestorer::CanRestore() const { return VantrelPlayerPrefs::CanSave() && services.gifts->IsHisGameHere(); }

void BackupRestorer::ReportChoice(const Message& message) {
    services.analytics->LogEvent(About<BackupAppliedEvent>(message));
}

void BackupRestorer::Restore(const Message& message) {
    const Json document = ReadBackup(message);
    if (document.IsNull()) Fail("the backup of letter {} isn't whole", message.id);
    services.settings->Restore(document);
    UserSupportMessageDTO restored = message;
    restored.backup->data.clear();
    status.Set({BackupRestoreStatus::StatusFlag::Success, std::move(restored)});
    VantrelPlayerPrefs::Save();  // saves the restored game together with the note, which lies in the same file
    services.exit->quit();
}

void BackupRestorer::SubmitStatus() {
    if (status->Status == BackupRestoreStatus::StatusFlag::Default || !status->Message) return;
    auto event = About<BackupStatusRequestSentEvent>(*status->Message);
    event.Status = NameOf(status->Status);
    services.analytics->LogEvent(event);
    FiberCtrl::Pool().Run(TellBackend(status->Message->id));
}

Routine BackupRestorer::TellBackend(std::string messageId) {
    const auto request = services.requests->Make(CreateUserSupportConversationsApplyBackupRequest,
                                                 {std::move(messageId)}, RequestPriority::Default);
    co_yield request->Execute();
    if (request->GetResponse().WasSuccessful()) status.Set({});
}

}  // namespace UserSupport
