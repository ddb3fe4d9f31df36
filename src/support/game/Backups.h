#pragma once

#include <optional>

#include "analytics/BasicEvent.h"
#include "support/Conversations.h"

namespace UserSupport {

// What the player compares.
struct BackupSummary {
    int MaxReachedLevel = 1, Coins = 0;
};

// The player's whole game out of a letter, in place of what he has now.
class IUserSupportBackups {
public:
    virtual ~IUserSupportBackups() = default;
    virtual BackupSummary GetCurrentUserSettingsDetails() const = 0;
    // Nothing when it isn't whole. Then, or when CanRestore says no, tell the player so, and dismiss it.
    virtual std::optional<BackupSummary> GetNewBackupSummary(const Message& message) const = 0;
    virtual bool CanRestore(const Message& message) const = 0;  // it is whole, and this device can save it
    // Takes it over, and closes the game. The next start tells the backend.
    virtual void Restore(const Message& message) = 0;
};

}  // namespace UserSupport
