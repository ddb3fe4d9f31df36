#pragma once

#include "runtime/Routine.h"
#include "support/Conversations.h"

namespace UserSupport {

struct RequestResult {
    bool wasSuccessful = false;  // true when all requests have succeeded
    std::string errorInfo;       // of the first request that failed
    bool wasSubmitted = false;   // true when the letter has arrived, even if a later request has failed
    // What the player has got through these requests. He owns it already, so only show it, with Celebrate
    // (support/views/ViewControllers.h).
    std::vector<ItemAmount> gifts;
    bool areSomeKept = false;  // whether there are gifts that belong to the player, but that he can't have yet
};

// The requests of the screens to the backend. Each loads all letters afterwards, even when its first part has failed.
// So IConversations::Loaded tells the screen to show what the backend knows.
class IConversationRequests {
public:
    virtual ~IConversationRequests() = default;
    virtual Routine LoadMessages(EnumeratorResult<RequestResult> result) = 0;
    // Sends a letter from the player. Its files must have been uploaded before.
    virtual Routine SubmitMessage(std::string text, std::vector<UserSupportFileAttachmentDTO> files,
                                  EnumeratorResult<RequestResult> result) = 0;
    // Marks all letters as read. Afterwards it asks only for unread letters, and not for all.
    virtual Routine SetRead(EnumeratorResult<RequestResult> result) = 0;
    // Claims all gifts of these letters that are still there. Some may have been claimed on another device.
    virtual Routine Claim(std::vector<Message> messages, EnumeratorResult<RequestResult> result) = 0;
    // Tells the backend that a letter's backup can't be used, because it isn't whole.
    virtual Routine BackupDismissed(Message message, EnumeratorResult<RequestResult> result) = 0;
};

}  // namespace UserSupport
