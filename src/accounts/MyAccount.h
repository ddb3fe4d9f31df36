#pragma once

#include "accounts/Authentication.h"

// "My account", where a player signs out, or deletes his account.
class AccountViewController final : public std::enable_shared_from_this<AccountViewController> {
public:
    AccountViewController(std::shared_ptr<IAccount> account,
                          std::shared_ptr<IAuthenticationControllerFactory> authenticationControllerFactory)
        : account(std::move(account)), authenticationControllerFactory(std::move(authenticationControllerFactory)) {}
    void Initialize();  // opens the dialog, and returns at once

private:
    Routine Run();
    Routine DeleteAccount(EnumeratorResult<bool> wasTold);

    std::shared_ptr<IAccount> account;
    std::shared_ptr<IAuthenticationControllerFactory> authenticationControllerFactory;
};

class AccountViewControllerFactory final {
public:
    AccountViewControllerFactory(std::shared_ptr<IAccount> account,
                                 std::shared_ptr<IAuthenticationControllerFactory> authenticationControllerFactory)
        : account(std::move(account)), authenticationControllerFactory(std::move(authenticationControllerFactory)) {}
    std::shared_ptr<AccountViewController> CreateAccountViewController() const {
        return std::make_shared<AccountViewController>(account, authenticationControllerFactory);
    }

private:
    std::shared_ptr<IAccount> account;
    std::shared_ptr<IAuthenticationControllerFactory> authenticationControllerFactory;
};
