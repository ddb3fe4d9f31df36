#pragma once

#include "accounts/PretendFriends.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

// All that a player meets around his account, with a network that answers as one likes: `./play --show
// Gallery/Account`.
class AccountGallery final : public UIView {
public:
    static void Describe(Description<AccountGallery>& type);

protected:
    void ViewLoad(const ViewParameters&) override;

private:
    void SignClicked();
    void AccountClicked();
    void LivesClicked();
    void AnswerClicked();

    Handle<UIInstantiator> answerButton;
    std::shared_ptr<PretendAccount> account;
};
