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

    // Runs a request of the screen: it shows that something is going on, and tells the player when it fails.
    Routine Ask(Routine request, EnumeratorResult<RequestResult> result);
    Routine TellOfFailure();
    void GiveBack(const std::string& letter);

    SupportServices services;
    Handle<ConversationView> view;
    // What runs once at a time. All else may run side by side.
    std::shared_ptr<Fiber> loading = std::make_shared<Fiber>(), offeringGifts = std::make_shared<Fiber>(),
                           tellingOfFailure = std::make_shared<Fiber>();
    bool hasNews = false;                    // which the next round of `loading` gets
    std::optional<std::string> lastOffered;  // the newest letter whose present the player was told of
};

// Asks who writes, unless that is known.
Routine AskForName(std::shared_ptr<IUser> user, EnumeratorResult<bool> isKnown);

// Gets the gifts of these letters for the player while he waits, and shows them.
Routine ClaimGifts(std::shared_ptr<IConversationRequests> requests, std::vector<Message> letters);

std::string GetNetworkErrorText();

}  // namespace UserSupport
