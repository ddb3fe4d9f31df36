/*
 * Keeps the moment of the first install as text under installKey and tells how many seconds have
 * passed since. The constructor settles firstInstall, from the stored date or, without one, from
 * the clock and two older keys; GetSecondsSinceFirstInstall only reads it. The console commands
 * change the stored text alone, so an InstallTime that already exists goes on with its old date.
 */
#include "analytics/InstallFacts.h"

#include <algorithm>

#include "analytics/InstallIdSystemBuilder.h"
#include "analytics/InstallTimeTrackingSystemBuilder.h"
#include "base/Errors.h"
#include "boot/BuilderOf.h"

namespace {

constexpr std::string_view dateFormat = "yyyy-MM-dd HH:mm:ss", installKey = "InstallTimeTrackingFirstInstallTime";

// Gives no value when the text doesn't parse by dateFormat; the callers treat that as a date that
// isn't there.
std::optional<DateTime> LoadDate(std::string_view key) {
    return DateTime::Parse(PlayerPrefsSignedString("", key).Load(), dateFormat, DateTime::Kind::Utc);
}

void SetTimeBack(int days) {
    PlayerPrefsSignedString("", installKey).Save((DateTime::Now() - TimeSpan::FromDays(days)).Format(dateFormat));
}

}  // namespace

InstallTime::InstallTime(std::shared_ptr<IVantrelDateTime> given) : clock(std::move(given)) {
    if (const auto stored = LoadDate(installKey)) {
        firstInstall = *stored;
        if (PutRight(firstInstall, clock->UtcNow())) Save();
        return;
    }
    firstInstall = clock->UtcNow();
    for (const auto older : {"FeatureManagerFirstInstallTime", "AdProviderManagerFirstInstallTime"}) {
        // An older date counts only if it is earlier. If it is 5 March now and the keys give 1
        // March and nothing, 1 March is taken.
        firstInstall = std::min(firstInstall, LoadDate(older).value_or(firstInstall));
    }
    Save();
}

void InstallTime::Save() const { PlayerPrefsSignedString("", installKey).Save(firstInstall.Format(dateFormat)); }

std::vector<ConsoleCommand> InstallTime::ConsoleCommands() {
    return {{"InstallTime", "SetTime14DaysBack", "Set first install time back 14 days from today.",
             [](std::span<const std::string>) { SetTimeBack(14); }},
            {"InstallTime", "SetTimeXDaysBack", "Set first install time back x days from today.",
             [](std::span<const std::string> arguments) {
                 if (arguments.size() != 1) Fail("SetTimeXDaysBack takes a number of days");
                 // std::stoi throws on text that doesn't start with a number, before anything is
                 // saved.
                 SetTimeBack(std::stoi(arguments[0]));
             }}};
}

int InstallTime::GetSecondsSinceFirstInstall() const {
    // Clamped while it is still a double, since casting a number outside the range of int is
    // undefined. 59.9 seconds become 59.
    return static_cast<int>(std::clamp((clock->UtcNow() - firstInstall).TotalSeconds(), -2147483648.0, 2147483647.0));
}

InstallIdSystem InstallIdSystemBuilder::Build() { return {std::make_shared<InstallId>()}; }
template BuilderInfo BuilderOf<InstallIdSystemBuilder>();

InstallTimeTrackingSystem InstallTimeTrackingSystemBuilder::Build() {
    return {std::make_shared<InstallTime>(std::make_shared<VantrelDateTime>())};
}
template BuilderInfo BuilderOf<InstallTimeTrackingSystemBuilder>();
