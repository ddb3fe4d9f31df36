// The letters between the player and the people behind the game. The backend keeps them. The game holds what it loaded
// last, loads them again after each request, and forgets them when another player comes.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/DateTime.h"
#include "base/Event.h"
#include "base/Text.h"
#include "cloud/client/UserSupportRecords.h"
#include "inventory/InventoryItem.h"

namespace UserSupport {

// Who has written a letter, and on which occasion.
namespace MessageSender {
inline constexpr std::string_view USER = "user", SUPPORT = "support";
}
namespace MessageContext {
inline constexpr std::string_view FACEBOOK = "facebook_engagement_reward";  // a reward that the player hasn't asked for
}

// A gift in a letter: an item by its name. "AdsOff" is one too, which is claimed by itself, and isn't shown.
using Attachment = UserSupportAttachmentDTO;
inline constexpr std::string_view ADS_OFF = "AdsOff";
inline ItemAmount ToItemAmount(const Attachment& attachment) {
    return {InventoryItem(attachment.name), attachment.amount};
}

// A picture, a document or a film. Its address comes from outside: URLHelper::OpenWebAddress.
struct FileAttachment : UserSupportFileAttachmentDTO {
    bool IsImage() const;
    bool IsFile() const;
    std::string GetIconPath() const;  // a picture of assets/Resources; empty when there is none for this type
};

// An older game of the player's, to replace one that is lost.
struct Backup : UserSupportBackupDTO {
    static constexpr std::string_view PENDING = "pending", DISMISSED = "dismissed", APPLIED = "applied";

    bool IsPending() const { return state == PENDING; }
    std::optional<DateTime> LastModified() const;  // the player's time
    std::string GetPrettyFormattedDate() const;    // "Friday, 06 March 2026" in his language; empty without a date
};

// A letter as the backend has it. After a load its attachments are those that the game can give and show.
struct Message : UserSupportMessageDTO {
    Message() = default;
    explicit Message(UserSupportMessageDTO record) : UserSupportMessageDTO(std::move(record)) {}

    bool IsFromPlayer() const { return sender == MessageSender::USER; }
    bool IsRead() const { return read || IsFromPlayer(); }
    const std::string& GetTranslatedMessageBodyOrDefault() const {
        return HasTranslatedMessageBody() ? bodyTranslated : body;
    }
    bool HasTranslatedMessageBody() const { return !Text::Trim(bodyTranslated).empty(); }
    std::vector<Attachment> GetUnclaimedAttachments() const;
    bool HasUnclaimedAdsOff() const;
    std::vector<FileAttachment> GetFiles() const;  // pictures as well
    std::optional<Backup> GetBackup() const;
    bool HasPendingBackup() const { return backup && backup->state == Backup::PENDING; }
    std::optional<DateTime> CreatedAt() const;  // the player's time
};

class IConversations {
public:
    virtual ~IConversations() = default;
    Event<> Loaded;  // also raised when the letters are dropped because another player has come

    virtual const std::vector<Message>& GetMessages() const = 0;  // the oldest first
    // The letters in which the player can still claim something.
    virtual std::vector<Message> GetMessagesWithGifts() const = 0;
    virtual std::optional<Message> GetPendingBackup() const = 0;  // the latest letter with one
};

// The letters that the player hasn't read yet. The backend is asked for them at the start, at each return to the game,
// and when a message from outside tells of a letter.
class IUnreadMessages {
public:
    virtual ~IUnreadMessages() = default;
    Event<> NewMessagesAvailable;  // also raised when there are none any more

    virtual const std::vector<Message>& GetNewMessagesAvailableOnServer() const = 0;
    int GetNumberOfUnreadMessagesAvailableOnServer() const {
        return static_cast<int>(GetNewMessagesAvailableOnServer().size());
    }
    std::vector<Message> GetMessagesWithContext(std::string_view context) const;
    bool HasMessageWithDifferentContext(std::string_view context) const;
};

}  // namespace UserSupport
