#include "accounts/MyAccount.h"

#include "accounts/views/AccountViews.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIViewManager.h"

void AccountViewController::Initialize() { FiberCtrl::Pool().Run(Run(), true); }

Routine AccountViewController::Run() {
    if (!account->IsUserLoggedIn()) co_return;
    const Handle<ChoiceView> view =
        UIViewManager::Instance()
            .ShowView<MyAccountView>(*account->GetCloudUser(), Authentication::CurrentAccountType(*account))
            .View();
    const EnumeratorResult<std::string> choice;
    const EnumeratorResult<bool> wasTold;  // the result of a deletion was shown
    do {
        co_yield ChoiceView::WaitForChoice(view, choice);
        if (choice.value == MyAccountView::deletion)
            co_yield DeleteAccount(wasTold);
        else if (!choice.value.empty())
            co_yield authenticationControllerFactory->CreateAuthenticationController()->Logout({});
    } while (!choice.value.empty() && !wasTold.value && account->IsUserLoggedIn());
    if (view) view->Close(0);
}

Routine AccountViewController::DeleteAccount(EnumeratorResult<bool> wasTold) {
    const auto question = UIViewManager::Instance().ShowView<DeleteAccountConfirmationView>();
    co_yield question.WaitForClose();
    if (question.ClosingNumber() != DeleteAccountConfirmationView::isConfirmed) co_return;
    const EnumeratorResult<DeleteUserResponse> response;
    co_yield account->DeleteUser(response);
    co_yield UIViewManager::Instance().ShowView<DeleteAccountResultView>(response.value).WaitForClose();
    wasTold.value = true;
}
