#include "accounts/Authentication.h"

#include <algorithm>
#include <array>

#include "accounts/PlatformAuthenticationSystemBuilder.h"
#include "accounts/SocialNetwork.h"
#include "accounts/views/AuthenticationViews.h"
#include "boot/BuilderOf.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/UserSettings.h"
#include "platform/L.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/Dialogs.h"
#include "ui/RunBehind.h"

namespace {

constexpr std::array accountTypes{"facebook", "apple"};  // in the order in which they are offered
constexpr std::string_view infoWasShown = "AuthenticationInfoViewWasShown";

class AuthenticationController final : public IAuthenticationController,
                                       public std::enable_shared_from_this<AuthenticationController> {
public:
    explicit AuthenticationController(std::shared_ptr<IAccount> account) : account(std::move(account)) {}

    Routine AuthenticateBasedOnLoginState(EnumeratorResult<AuthenticationResult> result) override {
        return account->IsUserLoggedIn() ? Logout(result) : Login(result);
    }

    Routine Login(EnumeratorResult<AuthenticationResult> result) {
        result.value = {.Type = AuthenticationType::Login};
        const auto offered = Authentication::SupportedAccountTypes(*account);
        if (!VantrelPlayerPrefs::GetBool(infoWasShown)) {
            const auto info = UIViewManager::Instance().ShowView<AuthenticationInfoView>(offered);
            co_yield info.WaitForClose();
            if (info.ClosingNumber() != AuthenticationInfoView::wasRead) co_return;
            VantrelPlayerPrefs::SetBool(infoWasShown, true);
        }
        const Handle<ChoiceView> view = UIViewManager::Instance().ShowView<LoginView>(offered).View();
        co_yield LetChoose(view, result);
    }

    Routine Logout(EnumeratorResult<AuthenticationResult> result) override {
        result.value = {.Type = AuthenticationType::Logout};
        const std::string current = Authentication::CurrentAccountType(*account);
        if (current.empty()) co_return;
        const Handle<ChoiceView> view = UIViewManager::Instance().ShowView<LogoutView>(current).View();
        co_yield LetChoose(view, result);
    }

private:
    // Shows the choices until one of them has been carried out or the player closes the view. When he cancels a choice,
    // he is back at this view.
    Routine LetChoose(Handle<ChoiceView> view, EnumeratorResult<AuthenticationResult> result) {
        co_yield OnExit{[view] {
            if (view) view->Close(0);
        }};
        const EnumeratorResult<std::string> chosen;
        EnumeratorResult<SignInOutcome> outcome;
        do {
            co_yield ChoiceView::WaitForChoice(view, chosen);
            if (chosen.value.empty()) co_return;
            co_yield result.value.Type == AuthenticationType::Login ? account->DoLogin(chosen.value, outcome)
                                                                    : account->DoLogout(outcome, {});
        } while (outcome.value == SignInOutcome::Cancelled);
        result.value.Succeeded = outcome.value == SignInOutcome::Succeeded;
        result.value.ExternalAccountType = chosen.value;
        if (view) view->Close(0);  // otherwise it would be open again after the result
        if (result.value.Type == AuthenticationType::Login && result.value.Succeeded) {
            co_yield Synchronize();
            if (!account->IsUserLoggedIn()) {  // the player has compared both games, and keeps this device's
                result.value = {.Type = AuthenticationType::Login};
                co_return;
            }
        }
        co_yield UIViewManager::Instance().ShowView<AuthenticationResultView>(result.value).WaitForClose();
    }

    // Fetches the player's settings from the backend, and ends when they are known.
    static Routine Synchronize() {
        const auto settings = ManagerRepository::Find<IUserSettings>();
        if (!settings) co_return;
        co_yield RunBehind(DialogViewProvider().ShowSpinnerView(L::Get("Please wait...")),
                           settings->SyncUserSettingsAndWaitForFinish());
    }

    std::shared_ptr<IAccount> account;
};

class AuthenticationControllerFactory final : public IAuthenticationControllerFactory {
public:
    explicit AuthenticationControllerFactory(std::shared_ptr<IAccount> account) : account(std::move(account)) {}
    std::shared_ptr<IAuthenticationController> CreateAuthenticationController() override {
        return std::make_shared<AuthenticationController>(account);
    }

private:
    std::shared_ptr<IAccount> account;
};

}  // namespace

PlatformAuthenticationSystem PlatformAuthenticationSystemBuilder::Build() {
    return {std::make_shared<AuthenticationControllerFactory>(std::get<0>(needed))};
}
template BuilderInfo BuilderOf<PlatformAuthenticationSystemBuilder>();

std::vector<std::string> Authentication::SupportedAccountTypes(const IAccount& account) {
    std::vector<std::string> supported;
    for (const char* type : accountTypes) {
        if (account.IsPlatformSupported(type)) supported.emplace_back(type);
    }
    return supported;
}

std::string Authentication::CurrentAccountType(const IAccount& account) {
    const auto found =
        std::ranges::find_if(accountTypes, [&](const char* type) { return account.IsLoggedInToPlatform(type); });
    return found == accountTypes.end() ? "" : *found;
}

std::string Authentication::NameOfAccount(const std::string& accountType) {
    if (accountType == "apple") return "Apple";
    const auto network = accountType == "facebook" ? ManagerRepository::Find<ISocialNetwork>() : nullptr;
    return network ? network->Name() : accountType;
}

Routine Authentication::Run(EnumeratorResult<AuthenticationResult> result) {
    return ManagerRepository::Get<IAuthenticationControllerFactory>()
        ->CreateAuthenticationController()
        ->AuthenticateBasedOnLoginState(result);
}

bool Authentication::IsOfferedToNewPlayer() {
    const auto account = ManagerRepository::Find<IAccount>();
    return account && !account->HasValidCloudUser() && IsOffered(*account);
}
