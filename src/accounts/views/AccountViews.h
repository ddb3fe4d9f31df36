// The dialogs about the player's account.
#pragma once

#include "accounts/views/AuthenticationViews.h"

// (the name of the player, the type of his account)
class MyAccountView final : public ChoiceView {
public:
    // The choice to delete the account; any other is the type of account to sign out of.
    static constexpr const char* deletion = "delete";

    static void Describe(Description<MyAccountView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void DeleteAccountButtonClicked() { Choose(deletion); }

    Handle<UILabel> nameLabel;
    Handle<UIInstantiator> platformButton, portrait;
};

class DeleteAccountConfirmationView final : public ChoiceView {
public:
    static constexpr int isConfirmed = 1;  // closes with this when the player confirms

    static void Describe(Description<DeleteAccountConfirmationView>& type);
};

// (a DeleteUserResponse)
class DeleteAccountResultView final : public AccountResultView {
public:
    static void Describe(auto& type) { type.template Extends<AccountResultView>(); }

protected:
    void ViewLoad(const ViewParameters& parameters) override;
};
