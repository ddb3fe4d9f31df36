#pragma once

#include "support/UserSupport.h"
#include "support/core/SupportServices.h"
#include "support/views/ConversationView.h"

namespace UserSupport {

// The conversation, and what is opened from it.
class ConversationViewController final : public IUIViewController,
                                         public std::enable_shared_from_this<ConversationViewController> {
public:
    explicit ConversationViewController(SupportServices services) : services(std::move(services)) {}
    Routine Run() override;

private:
    Routine Load();
    Routine SetRead();
    Routine Send(std::string letter);
    Routine OfferGifts(bool isAskedFor);
    Routine OfferBackup();

    // Runs a request of the screen: it shows that something is going on, and tells the player when it fails.
    Routine Ask(Routine request, EnumeratorResult<RequestResult> result);
    Routine TellOfFailure();
    void GiveBack(const std::string& letter);

    SupportServices services;
    Handle<ConversationView> view;
    bool isLoading = false, hasNews = false, isTellingOfFailure = false, isOfferingGifts = false;
    std::optional<std::string> lastOffered;  // the newest letter whose present the player was told of
};

// Asks who writes, unless that is known.
Routine AskForName(std::shared_ptr<IUser> user, EnumeratorResult<bool> isKnown);

// Gets the gifts of these letters for the player while he waits, and shows them.
Routine ClaimGifts(std::shared_ptr<IConversationRequests> requests, std::vector<Message> letters);

std::string GetNetworkErrorText();

}  // namespace UserSupport
