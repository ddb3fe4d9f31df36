#pragma once

#include "runtime/Routine.h"
#include "support/Conversations.h"

namespace UserSupport {

struct RequestResult {
    bool wasSuccessful = false;  // all of it
    std::string errorInfo;       // of the first request that failed
    bool wasSubmitted = false;   // a letter has arrived, whatever came of the rest
    // What the player has got by it. He owns it already: show it with Celebrate (support/views/ViewControllers.h).
    std::vector<ItemAmount> gifts;
    bool areSomeKept = false;  // others are his as well, but he can't have them yet
};

// What the screens ask of the backend. Each asks for all letters afterwards, also when the first part has failed: so
// the screen shows what the backend knows, and IConversations::Loaded tells it when to.
class IConversationRequests {
public:
    virtual ~IConversationRequests() = default;
    virtual Routine LoadMessages(EnumeratorResult<RequestResult> result) = 0;
    // In the player's name, with files that are uploaded already.
    virtual Routine SubmitMessage(std::string text, std::vector<UserSupportFileAttachmentDTO> files,
                                  EnumeratorResult<RequestResult> result) = 0;
    // Marks everything as read; asks what is unread in place of all letters.
    virtual Routine SetRead(EnumeratorResult<RequestResult> result) = 0;
    // All gifts of these letters that are still there: some may have been claimed elsewhere.
    virtual Routine Claim(std::vector<Message> messages, EnumeratorResult<RequestResult> result) = 0;
    // For a letter whose backup isn't whole.
    virtual Routine BackupDismissed(Message message, EnumeratorResult<RequestResult> result) = 0;
};

}  // namespace UserSupport
