/*
 * Drives an account screen over a pretend account, so that signing in, the account view and the
 * lives view can be tried with a chosen result. ViewLoad fetches the shared account and logs it
 * out, the clicks open the flows, and AnswerClicked changes the outcome stored in that same
 * account.
 */
#include "game/samples/AccountGallery.h"

#include "accounts/FacebookLoginInfoView.h"
#include "runtime/FiberCtrl.h"
#include "ui/AnimatedButton.h"
#include "ui/UIViewManager.h"

void AccountGallery::Describe(Description<AccountGallery>& type) {
    type.Extends<UIView>()
        .Field("answerButton", &AccountGallery::answerButton)
        .Message("SignClicked", &AccountGallery::SignClicked)
        .Message("AccountClicked", &AccountGallery::AccountClicked)
        .Message("LivesClicked", &AccountGallery::LivesClicked)
        .Message("AnswerClicked", &AccountGallery::AnswerClicked);
}

void AccountGallery::ViewLoad(const ViewParameters&) {
    // The cast yields null when the registered account is of another kind, hence the check before
    // the flag is reset.
    account = std::dynamic_pointer_cast<PretendAccount>(ManagerRepository::Find<IAccount>());
    if (account) account->isLoggedIn = false;
}

void AccountGallery::SignClicked() { FiberCtrl::Pool().Run(Authentication::Run({})); }

void AccountGallery::AccountClicked() {
    // The flag is set before the controller is made, so the view starts with a player who is
    // logged in.
    account->isLoggedIn = true;
    ManagerRepository::Get<AccountViewControllerFactory>()->CreateAccountViewController()->Initialize();
}

void AccountGallery::LivesClicked() { UIViewManager::Instance().ShowView<FacebookLoginInfoView>(LoginContext::Lives); }

void AccountGallery::AnswerClicked() {
    constexpr std::array answers{"It fails", "He cancels", "It works"};
    // Steps through the three outcomes and wraps: from 2, (2 + 1) % 3 gives 0, "It fails". The
    // titles must stand in the order of the SignInOutcome values, since one number picks both.
    const int next = (static_cast<int>(account->nextOutcome) + 1) % static_cast<int>(answers.size());
    account->nextOutcome = static_cast<SignInOutcome>(next);
    answerButton->GetInstance<ButtonWithTitle>()->SetTitle(answers[static_cast<std::size_t>(next)]);
}
