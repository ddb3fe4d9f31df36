#pragma once

#include "analytics/Analytics.h"
#include "analytics/BasicEvent.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/UserSettings.h"
#include "levels/IMainProgression.h"
#include "platform/ApplicationExit.h"
#include "runtime/Stored.h"
#include "support/game/Backups.h"
#include "support/game/Gifts.h"

class IInventoryManager;

namespace UserSupport {

struct BackupAnalyticsEvent : BasicEvent {
    std::string MessageId, LastModified;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().Parameter("MessageId", &BackupAnalyticsEvent::MessageId);
        type.Parameter("LastModified", &BackupAnalyticsEvent::LastModified);
    }
};
struct BackupAppliedEvent : BackupAnalyticsEvent {
    static void Describe(auto& type) {
        type.template Extends<BackupAnalyticsEvent>().With(AnalyticsEvent{"userSupportBackupApplied"});
    }
};
struct BackupStatusRequestSentEvent : BackupAnalyticsEvent {
    std::string Status;
    static void Describe(auto& type) {
        type.template Extends<BackupAnalyticsEvent>().With(AnalyticsEvent{"userSupportBackupStatusRequestSent"});
        type.Parameter("Status", &BackupStatusRequestSentEvent::Status);
    }
};

// Replaces the player's game by an older one, and closes the program. Its next start tells the backend, and each later
// one tries again until the backend has heard it.
class BackupRestorer final : public IUserSupportBackups, public std::enable_shared_from_this<BackupRestorer> {
public:
    struct Services {
        std::shared_ptr<IUserSettings> settings;
        std::shared_ptr<IInventoryManager> inventory;
        std::shared_ptr<IMainProgression> progression;
        std::shared_ptr<RequestFactory> requests;
        std::shared_ptr<IAnalytics> analytics;
        std::shared_ptr<ApplicationExit> exit;
        std::shared_ptr<Gifts> gifts;
    };
    explicit BackupRestorer(Services services) : services(std::move(services)) {}

    BackupSummary GetCurrentUserSettingsDetails() const override;
    std::optional<BackupSummary> GetNewBackupSummary(const Message& message) const override;
    bool CanRestore() const override;
    void ReportChoice(const Message& message) override;
    void Restore(const Message& message) override;

    void SubmitStatus();  // called when the game has started

private:
    struct BackupRestoreStatus {
        enum class StatusFlag : int { Default = 0, Success = 1 };
        StatusFlag Status = StatusFlag::Default;
        std::optional<UserSupportMessageDTO> Message;  // without the backup's data

        static void Describe(auto& type) {
            type.Json("status", &BackupRestoreStatus::Status).Json("message", &BackupRestoreStatus::Message);
        }
    };

    int GetReachedLevel(int farthestCompletedLevelId) const;
    Routine TellBackend(std::string messageId);

    Services services;
    Stored<BackupRestoreStatus> status{"UserSupport", "BackupRestoreStatus"};
};

}  // namespace UserSupport
