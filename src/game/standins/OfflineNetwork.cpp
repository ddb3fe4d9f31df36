#include "game/standins/OfflineNetwork.h"

#include "runtime/LocalStorage.h"

namespace {

class OfflineNetworkAccount final : public IExternalAccount,
                                    public std::enable_shared_from_this<OfflineNetworkAccount> {
public:
    explicit OfflineNetworkAccount(std::string name) : name(std::move(name)) {}

    std::string AccountType() const override { return "facebook"; }
    bool IsAccountSupportedOnPlatform() const override { return !name.empty(); }
    bool IsInitialized() const override { return true; }
    bool IsSessionValid() const override { return !signedIn.empty(); }
    std::optional<ExternalUser> GetUser() const override {
        if (signedIn.empty()) return {};
        return ExternalUser{.displayName = signedIn,
                            .firstName = signedIn.substr(0, signedIn.find(' ')),
                            .id = signedIn,
                            .accessToken = "token of " + signedIn,
                            .accountType = AccountType()};
    }
    std::vector<ExternalUser> GetFriendsUsers() const override { return {}; }

    Routine DoLogin(EnumeratorResult<SignInOutcome> outcome) override {
        SetSignedIn(name);
        outcome.value = IsSessionValid() ? SignInOutcome::Succeeded : SignInOutcome::Failed;
        co_return;
    }
    Routine DoLogout(LogoutOptions, EnumeratorResult<SignInOutcome> outcome) override {
        SetSignedIn("");
        outcome.value = SignInOutcome::Succeeded;
        co_return;
    }

private:
    void SetSignedIn(std::string who) {
        signedIn = std::move(who);
        storage.Save(signedIn);
    }

    const std::string name;
    PlayerPrefsSignedString storage{"OfflineNetwork", "SignedIn"};
    std::string signedIn = storage.Load();
};

}  // namespace

OfflineNetworkSystem OfflineNetworkSystemBuilder::Build() {
    const auto& [registry, constants] = needed;
    const auto account = std::make_shared<OfflineNetworkAccount>(constants->GetConstantValue("SOCIAL_ACCOUNT"));
    registry->RegisterExternalAccount(account);
    return {account};
}
