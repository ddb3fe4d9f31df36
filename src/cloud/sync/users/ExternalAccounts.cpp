#include "cloud/sync/ExternalAccounts.h"

#include <algorithm>

#include "analytics/ClientErrorEvent.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "cloud/sync/ExternalAccountsSynchronizationSystemBuilder.h"
#include "runtime/Fiber.h"

namespace {

struct ExternalUserRegistrationBase {
    std::string accountType;
    static void Describe(auto& type) { type.Parameter("AccountType", &ExternalUserRegistrationBase::accountType); }
};
struct ExternalUserRegisteredEvent : ExternalUserRegistrationBase {
    static void Describe(auto& type) {
        type.template Extends<ExternalUserRegistrationBase>().With(AnalyticsEvent{"externalUserRegistered"});
    }
};
struct ExternalUserDeregisteredEvent : ExternalUserRegistrationBase {
    static void Describe(auto& type) {
        type.template Extends<ExternalUserRegistrationBase>().With(AnalyticsEvent{"externalUserDeregistered"});
    }
};
struct ExternalUserDeregisteredExternallyEvent : ExternalUserRegistrationBase {
    static void Describe(auto& type) {
        type.template Extends<ExternalUserRegistrationBase>().With(
            AnalyticsEvent{"externalUserDeregisteredExternally"});
    }
};

class ExternalAccountRepository final : public IExternalAccountRegistry,
                                        public IExternalAccountRepository,
                                        public std::enable_shared_from_this<ExternalAccountRepository> {
public:
    ExternalAccountRepository(std::shared_ptr<IAnalytics> analytics,
                              std::shared_ptr<IExternalAnalytics> externalAnalytics)
        : analytics(std::move(analytics)), externalAnalytics(std::move(externalAnalytics)) {}

    void RegisterExternalAccount(std::shared_ptr<IExternalAccount> account) override {
        subscriptions.push_back(account->accountLoggedOut.Subscribe(
            [this, type = account->AccountType()] { accountLoggedOut.Raise(type); }));
        accounts.push_back(std::move(account));
    }

    bool IsSessionValid() const override { return Current() != nullptr; }
    std::optional<ExternalUser> GetUser() const override {
        const auto current = Current();
        return current ? current->GetUser() : std::nullopt;
    }
    std::vector<ExternalUser> GetFriendsUsers() const override {
        const auto current = Current();
        return current ? current->GetFriendsUsers() : std::vector<ExternalUser>();
    }
    std::string GetLoggedInAccountType() const override {
        const auto current = Current();
        return current ? current->AccountType() : "";
    }
    const std::vector<std::shared_ptr<IExternalAccount>>& GetRegisteredAccountTypes() const override {
        return accounts;
    }
    bool AreAllInitialized() const override {
        return std::ranges::all_of(accounts, [](const auto& account) { return account->IsInitialized(); });
    }

    Routine PerformLogin(std::string accountType, EnumeratorResult<SignInOutcome> outcome) override {
        if (accounts.empty()) {
            Log::Error("ExternalAccountsSynchronization: No external account types registered!");
            co_return;
        }
        const auto found = std::ranges::find(accounts, accountType, &IExternalAccount::AccountType);
        if (found == accounts.end()) {
            Log::Error("ExternalAccountsSynchronization: External account type of {} not registered!", accountType);
            co_return;
        }
        const std::shared_ptr<IExternalAccount> account = *found;
        if (!account->IsAccountSupportedOnPlatform()) {
            Log::Error("ExternalAccountsSynchronization: External account type of {} not supported!", accountType);
            co_return;
        }
        co_yield account->DoLogin(outcome);
        if (outcome.value != SignInOutcome::Succeeded) co_return;
        analytics->LogEvent(ExternalUserRegisteredEvent{{accountType}});
        externalAnalytics->Track("user_registered", accountType);
    }

    Routine PerformLogout(LogoutOptions options, EnumeratorResult<SignInOutcome> outcome) override {
        outcome.value = SignInOutcome::Failed;
        const auto account = Current();
        if (!account) co_return;
        const std::optional<ExternalUser> user = account->GetUser();
        co_yield account->DoLogout(options, outcome);
        if (outcome.value != SignInOutcome::Succeeded) co_return;
        if (!user)
            analytics->LogEvent(ClientErrorEvent::Here(options.silentLogout ? "ExternalUserLogoutExternallyNoUser"
                                                                            : "ExternalUserLogoutNoUser"));
        else if (options.silentLogout)
            analytics->LogEvent(ExternalUserDeregisteredExternallyEvent{{user->accountType}});
        else
            analytics->LogEvent(ExternalUserDeregisteredEvent{{user->accountType}});
    }

private:
    // The first one with a session. Nobody can be signed in with two: the others are signed out, one at a time.
    std::shared_ptr<IExternalAccount> Current() const {
        std::shared_ptr<IExternalAccount> current;
        for (const auto& account : accounts) {
            if (!account->IsSessionValid() || !account->IsAccountSupportedOnPlatform()) continue;
            if (!current) {
                current = account;
                continue;
            }
            Log::Error(
                "ExternalAccountsSynchronization: Multiple accounts logged in! This is not supported! Logging "
                "out of excessive account!");
            if (silentLogout->IsTerminated())
                silentLogout->Start(account->DoLogout({.silentLogout = true, .logoutEverywhere = false}, {}));
        }
        return current;
    }

    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IExternalAnalytics> externalAnalytics;
    std::vector<std::shared_ptr<IExternalAccount>> accounts;
    std::vector<Subscription> subscriptions;
    std::shared_ptr<Fiber> silentLogout = std::make_shared<Fiber>();
};

}  // namespace

ExternalAccountsSynchronizationSystem ExternalAccountsSynchronizationSystemBuilder::Build() {
    const auto& [analytics, externalAnalytics] = needed;
    const auto repository = std::make_shared<ExternalAccountRepository>(analytics, externalAnalytics);
    return {repository, repository};
}
template BuilderInfo BuilderOf<ExternalAccountsSynchronizationSystemBuilder>();
