#pragma once

#include <optional>

#include "support/Conversations.h"

namespace UserSupport {

// What the player compares.
struct BackupSummary {
    int MaxReachedLevel = 1, Coins = 0;
};

// Replaces the player's game by an older one from a letter.
class IUserSupportBackups {
public:
    virtual ~IUserSupportBackups() = default;
    virtual BackupSummary GetCurrentUserSettingsDetails() const = 0;
    // Describes the older game of a letter. Nothing when it isn't whole. Then tell the player, and call
    // IConversationRequests::BackupDismissed.
    virtual std::optional<BackupSummary> GetNewBackupSummary(const Message& message) const = 0;
    // False while this device can't save anything, or still has the game of the player before. Tell the player then,
    // and let him try again later.
    virtual bool CanRestore() const = 0;
    // Call this when the player has chosen the older game, before he hears that the program closes.
    virtual void ReportChoice(const Message& message) = 0;
    // Replaces what the player has by the older game, and closes the game. The next start tells the backend. Items and
    // season passes that he has paid for since, or got in letters, stay his as far as they are left.
    virtual void Restore(const Message& message) = 0;
};

}  // namespace UserSupport
