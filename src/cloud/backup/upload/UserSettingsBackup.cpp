/*
 * Sends a copy of the player's settings after boot or a return to the game, if the configuration,
 * the level and the time since the last attempt allow it. SynchronizeIfAllowed marks a copy as
 * wanted and Check sends it. A failure makes the copy wanted again and starts a timer, and
 * CheckEachSecond sends it once the timer is over. The event subscriptions keep the manager alive.
 */
#include "cloud/backup/UserSettingsBackup.h"

#include <algorithm>

#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "cloud/backup/UserSettingsBackupSystemBuilder.h"
#include "cloud/backup/upload/BackupService.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"

namespace {

constexpr const char* retryTimer = "backupRetry";

// Decides when a copy is sent.
class UserSettingsBackupManager final : public std::enable_shared_from_this<UserSettingsBackupManager> {
public:
    UserSettingsBackupManager(BackupService service, std::shared_ptr<IUserSettings> settings,
                              ConfigGetter<BackupConfiguration> given, std::shared_ptr<IMainLevels> levels,
                              std::shared_ptr<ITimeTracker> timeTracker, std::shared_ptr<IVantrelDateTime> givenClock)
        : service(std::move(service)),
          settings(std::move(settings)),
          configuration(std::move(given)),
          levels(std::move(levels)),
          timeTracker(std::move(timeTracker)),
          clock(std::move(givenClock)),
          // The first copy after a start needn't wait for the interval.
          lastBackup(clock->SecondsPassed() - configuration.Get()->backupInterval) {}

    void SynchronizeIfAllowed() {
        // A call that comes too early leaves no wish behind: nothing is sent when the interval is
        // over, and the next call decides anew.
        if (IsAllowed()) isWanted = true;
        Check();
    }
    void Check() {
        if (isWanted && IsAllowed() && !IsWaitingForRetry()) Upload();
    }

private:
    bool IsAllowed() const {
        const auto config = configuration.Get();
        return config->enabled &&
               levels->GetHumanNumberFromLevelIndex(levels->GetFarthestUnlockedLevelIndex()) >= config->levelRequired &&
               clock->SecondsPassed() - lastBackup >= config->backupInterval;
    }
    bool IsWaitingForRetry() const {
        const auto timer = timeTracker->GetTimer(retryTimer);
        // With -1 a timer that is still running is ignored, which matters if the configuration has
        // changed since the failure.
        return configuration.Get()->retryInterval != -1 && timer && !timer->HasExpired();
    }
    void Upload() {
        // Both are set before sending, as the answer may come within the call and Failed must have
        // the last word on isWanted. The time is that of the attempt, so a failure also starts the
        // interval: with an interval of 600 and a retry of 100 the next try comes after 600
        // seconds.
        lastBackup = clock->SecondsPassed();
        isWanted = false;
        const Json document(JsonTable{{"privateSettings", settings->GetPrivateSettings()},
                                      {"publicSettings", settings->GetPublicSettings()}});
        // The answer may come after the manager is gone, so it holds a weak pointer. This needs a
        // manager owned by a shared_ptr; otherwise lock gives nothing and failures go unnoticed.
        service.Backup(document.Write(), [weak = weak_from_this()](const std::string& problem) {
            if (const auto self = weak.lock(); self && !problem.empty()) self->Failed(problem);
        });
    }
    void Failed(const std::string& problem) {
        Log::Warning("the backup of the settings has failed: {}", problem);
        constexpr int shortestPause = 60;  // a service that is down mustn't hear from all players each second
        const int interval = configuration.Get()->retryInterval;
        // No timer and no wish: the next boot or return to the game decides.
        if (interval == -1) return;
        // A retryInterval of 0 gives 60 seconds, one of 900 stays 900.
        timeTracker->AddTimer(retryTimer, std::max(interval, shortestPause));
        isWanted = true;
    }

    BackupService service;
    std::shared_ptr<IUserSettings> settings;
    ConfigGetter<BackupConfiguration> configuration;
    std::shared_ptr<IMainLevels> levels;
    std::shared_ptr<ITimeTracker> timeTracker;
    std::shared_ptr<IVantrelDateTime> clock;
    // Must stay below configuration and clock, because members are initialised in the order of
    // declaration and its first value is computed from both.
    std::int64_t lastBackup;
    bool isWanted = false;
};

// Holds the manager only during a check and not across the wait, so the fiber doesn't keep it
// alive and ends when it is gone.
Routine CheckEachSecond(std::weak_ptr<UserSettingsBackupManager> manager) {
    while (!manager.expired()) {
        manager.lock()->Check();
        co_yield FiberHelper::Wait(1);
    }
}

}  // namespace

UserSettingsBackupSystem UserSettingsBackupSystemBuilder::Build(std::shared_ptr<IWebClient> webClient,
                                                                std::shared_ptr<IVantrelDateTime> clock) {
    // The names follow the order of the types in the builder's declaration; a new need must be
    // added at the same place in both.
    const auto& [constants, systemInfo, settings, configuration, levels, timeTracker, lifeCycle] = needed;
    if (constants->GetConstantValue("USER_SETTINGS_BACKUP_URL").empty()) return {};  // there is no such service
    const auto manager = std::make_shared<UserSettingsBackupManager>(
        BackupService(*constants, systemInfo, std::move(webClient)), settings,
        configuration->GetConfiguration<BackupConfiguration>(), levels, timeTracker, std::move(clock));
    // These two subscriptions own the manager, since the returned system holds nothing and the
    // fiber below has a weak pointer.
    lifeCycle->bootCompleted.SubscribeForever([manager] { manager->SynchronizeIfAllowed(); });
    lifeCycle->applicationWillEnterForeground.SubscribeForever([manager] { manager->SynchronizeIfAllowed(); });
    FiberCtrl::Pool().Run(CheckEachSecond(manager));
    return {};
}
template BuilderInfo BuilderOf<UserSettingsBackupSystemBuilder>();
