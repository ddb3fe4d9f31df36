#pragma once

#include "support/UserSupport.h"
#include "support/core/SupportServices.h"

namespace UserSupport {

// Tells the player on the map what has come: rewards that he didn't ask for, then other letters.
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
