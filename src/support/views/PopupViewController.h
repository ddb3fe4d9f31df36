#pragma once

#include "support/UserSupport.h"
#include "support/core/SupportServices.h"

namespace UserSupport {

// Tells the player on the map of new letters: first of rewards that he hasn't asked for, then of others.
class PopupViewController final : public IUIViewController, public std::enable_shared_from_this<PopupViewController> {
public:
    explicit PopupViewController(SupportServices services) : services(std::move(services)) {}
    Routine Run() override;

private:
    std::vector<Message> GetRewards() const;
    Routine GiveRewards(std::vector<Message> letters);
    Routine TellOfLetters();

    SupportServices services;
};

}  // namespace UserSupport
