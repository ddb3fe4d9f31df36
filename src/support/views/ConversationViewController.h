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
    void LoadNews();
    Routine Load();
    Routine SetRead();
    Routine Send(std::string letter);
    Routine OfferGifts(bool isAskedFor);
    Routine OfferBackup();

    // Runs a request while the screen shows that it is loading. If the request fails, the player is told.
    Routine Ask(Routine request, EnumeratorResult<RequestResult> result);
    Routine TellOfFailure();
    void DropWhatHasArrived();

    SupportServices services;
    Handle<ConversationView> view;
    // Each of these fibers runs one thing at a time. Everything else may run side by side.
    std::shared_ptr<Fiber> loading = std::make_shared<Fiber>(), offeringGifts = std::make_shared<Fiber>(),
                           tellingOfFailure = std::make_shared<Fiber>();
    bool hasNews = false;                    // whether there are letters for the next round of `loading`
    std::string found;                       // a letter that was still there when the view opened
    std::optional<std::string> lastOffered;  // the newest letter whose present the player was told of
};

// Asks the player for his name, unless it is known.
Routine AskForName(std::shared_ptr<IUser> user, EnumeratorResult<bool> isKnown);

// Claims the gifts of these letters while the player waits, and shows them to him.
Routine ClaimGifts(std::shared_ptr<IConversationRequests> requests, std::vector<Message> letters);

std::string GetNetworkErrorText();

}  // namespace UserSupport
