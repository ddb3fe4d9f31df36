#include "cloud/sync/UserSynchronization.h"

#include <fmt/format.h>

#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "cloud/client/UserRecords.h"
#include "cloud/sync/UserSynchronizationSystemBuilder.h"
#include "runtime/Codecs.h"
#include "runtime/Stored.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

// Remembers who was registered, and a hash of what was told about him.
class UserStore final : public IUserCache {
public:
    const std::optional<CloudUser>& GetUser() const override { return state->cloudUser; }
    const std::optional<std::string>& GetUserHash() const { return state->cloudUserHash; }
    void SetUser(CloudUser user, std::string hash) {
        RememberPlayer();
        if (!user.externalId.empty()) user.firstId = VantrelPlayerPrefs::GetSecuredString(PlaceOf(user));
        state.Set({std::move(user), std::move(hash)});
    }
    void ForgetHash() { state.Set({state->cloudUser, {}}); }
    void Clear() {
        RememberPlayer();
        state.Set({});
    }
    void ForgetPlayer(const CloudUser& user) { VantrelPlayerPrefs::DeleteKey(PlaceOf(user)); }

    bool isSigningOut = false;  // the stored one is about to be forgotten, or the last one to be deleted

private:
    struct PersistedState {
        std::optional<CloudUser> cloudUser;
        std::optional<std::string> cloudUserHash;
        static void Describe(auto& type) {
            type.Json("cloudUser", &PersistedState::cloudUser).Json("cloudUserHash", &PersistedState::cloudUserHash);
        }
    };
    // Where his first id waits until he signs in again with the same account.
    static std::string PlaceOf(const CloudUser& user) {
        return fmt::format("PlayerOf {} {}", user.accountType, user.externalId);
    }
    void RememberPlayer() const {
        const auto& user = state->cloudUser;
        if (user && !user->externalId.empty()) VantrelPlayerPrefs::SetSecuredString(PlaceOf(*user), user->PlayerId());
    }

    Stored<PersistedState> state{"UserAccounts", "GeneralPersistedState"};
};

class UserAuthenticationProvider final : public IAuthenticationProvider {
public:
    explicit UserAuthenticationProvider(std::shared_ptr<UserStore> users) : users(std::move(users)) {}
    AuthenticationMode GetAuthorizationMode() const override { return AuthenticationMode::User; }
    bool IsAvailable() const override { return users->HasValidUser(); }
    std::string GetSecretPart() const override { return IsAvailable() ? users->GetUser()->authSecret : ""; }
    void WasRefused() const override { users->ForgetHash(); }

private:
    std::shared_ptr<UserStore> users;
};

std::string BuildUserHash(const UserInformationDTO& user) {
    std::string text = user.externalId + user.accessToken;
    for (const std::string& id : user.friendIds) text += id;
    return Codecs::ToHex(Codecs::Sha1(text + user.displayName));
}

struct UserRegistration {
    UserInformationDTO sent;
    CloudUserDTO user;
};

class UserRegistrator final : public CloudSynchronizable<UserRegistration>,
                              public IUserEvents,
                              public IUserRegistrator {
public:
    UserRegistrator(std::shared_ptr<RequestFactory> requestFactory,
                    std::shared_ptr<IExternalAccountRepository> accounts, std::shared_ptr<UserStore> store)
        : requestFactory(std::move(requestFactory)), accounts(std::move(accounts)), store(std::move(store)) {}

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::Device; }

    Routine Synchronize(EnumeratorResult<std::optional<UserRegistration>> result) override {
        while (store->isSigningOut) co_yield NextFrame{};  // otherwise whoever signs in now would be forgotten, too
        const std::optional<UserInformationDTO> told = BuildUserInfo();
        if (!told || IsUpToDate(*told)) co_return;

        const auto request = requestFactory->Make(CreateCreateOrUpdateUserRequest, {*told}, RequestPriority::Default);
        co_yield request->Execute();
        const auto& response = request->GetResponse();
        const auto& user = response.GetResult().user;
        if (!response.WasSuccessful()) {
            Log::Error("UserSynchronization: {}", response.GetErrorInfo());
            if (response.GetReturnCode() == ReturnCode::InvalidFacebookAccessToken)
                userExpired.Raise(std::optional(store->GetUser()));
        } else if (!user || user->id.empty() || user->authSecret.empty()) {
            Log::Error("UserSynchronization: the answer names no user who could sign requests");
        } else {
            result.value = UserRegistration{*told, *user};
        }
    }

    void OnNewData(const UserRegistration& registration) override {
        // The player may have signed out since the request was sent, and he or another one may have signed in. Then the
        // session is another one, and so may be the user, even with the same account.
        const auto& [sent, user] = registration;
        const std::optional<UserInformationDTO> current = BuildUserInfo();
        if (!current || current->externalId != sent.externalId || current->accountType != sent.accountType ||
            current->accessToken != sent.accessToken)
            return;

        const bool isSame = store->HasValidUser() && store->GetUser()->cloudId == user.id;
        store->SetUser({.cloudId = user.id,
                        .externalId = user.externalId,
                        .accountType = user.accountType,
                        .displayName = user.displayName,
                        .authSecret = user.authSecret,
                        .pushEnabled = user.pushEnabled},
                       BuildUserHash(sent));
        const std::optional<CloudUser> registered = store->GetUser();
        (isSame ? userUpdated : userChanged).Raise(registered);
    }

    Routine CreateOrUpdateUser(EnumeratorResult<bool> isSuccessful) override {
        EnumeratorResult<std::optional<UserRegistration>> result;
        co_yield Synchronize(result);
        if (result.value) OnNewData(*result.value);
        const std::optional<UserInformationDTO> told = BuildUserInfo();
        isSuccessful.value = told && IsUpToDate(*told);
    }

private:
    std::optional<UserInformationDTO> BuildUserInfo() const {
        const std::optional<ExternalUser> user = accounts->GetUser();
        if (!user) return {};
        UserInformationDTO told{.accessToken = user->accessToken,
                                .externalId = user->id,
                                .displayName = user->displayName,
                                .accountType = user->accountType};
        for (const ExternalUser& other : accounts->GetFriendsUsers()) told.friendIds.push_back(other.id);
        return told;
    }
    bool IsUpToDate(const UserInformationDTO& told) const {
        return store->HasValidUser() && store->GetUserHash() == BuildUserHash(told);
    }

    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<IExternalAccountRepository> accounts;
    std::shared_ptr<UserStore> store;
};

class UserState final : public IUserState, public std::enable_shared_from_this<UserState> {
public:
    UserState(std::shared_ptr<RequestFactory> requestFactory, std::shared_ptr<IUserEvents> events,
              std::shared_ptr<UserStore> store)
        : requestFactory(std::move(requestFactory)), events(std::move(events)), store(std::move(store)) {}

    // The backend knows only one way to sign out, so the options make no difference to it.
    Routine ClearUser(LogoutOptions) override {
        if (store->isSigningOut) co_return;
        store->isSigningOut = true;
        co_yield OnExit{[this] { store->isSigningOut = false; }};
        if (store->HasValidUser())
            co_yield requestFactory->Make(CreateLogoutFromDeviceUserRequest, {}, RequestPriority::Interactive)
                ->Execute();
        else
            Log::Error("UserSynchronization: Can not run logout command because there is no cached CloudUser!");
        store->Clear();
        events->userChanged.Raise(std::nullopt);
    }

private:
    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<IUserEvents> events;
    std::shared_ptr<UserStore> store;
};

class UserDeletion final : public CloudSynchronizable<void>, public IUserDeletion {
public:
    UserDeletion(std::shared_ptr<RequestFactory> requestFactory, std::shared_ptr<IExternalAccountRepository> accounts,
                 std::shared_ptr<IUserState> state, std::shared_ptr<UserStore> store)
        : requestFactory(std::move(requestFactory)),
          accounts(std::move(accounts)),
          state(std::move(state)),
          store(std::move(store)) {}

    void Prepare(CloudUser user) override {
        user.authSecret.clear();  // the device signs the deletion, so the user's secret isn't kept
        isLeftOver = false;
        noted = std::move(user);
        storage.Save(noted);
    }
    void GiveUp() override {
        noted = {};
        storage.Delete();
    }
    Routine DeleteUser(EnumeratorResult<DeleteUserResult> result) override {
        EnumeratorResult<int> returnCode;
        co_yield Ask(result, returnCode);
        GiveUp();  // the player hears of the result, so the next start doesn't try again
    }

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::Device; }
    SynchronizationFrequency GetSynchronizationFrequency() const override { return SynchronizationFrequency::Resume; }
    Routine Synchronize() override {
        while (!accounts->AreAllInitialized() || store->isSigningOut) co_yield NextFrame{};
        if (!isLeftOver || noted.cloudId.empty()) co_return;
        const std::optional<ExternalUser> present = accounts->GetUser();
        if (present && present->id == noted.externalId && present->accountType == noted.accountType) {
            GiveUp();
            co_return;
        }
        if (store->HasValidUser() && store->GetUser()->cloudId == noted.cloudId) co_yield state->ClearUser({});
        EnumeratorResult<int> returnCode;
        co_yield Ask({}, returnCode);
        if (!ReturnCode::IsUncertain(returnCode)) GiveUp();
    }

private:
    // Asks the backend to delete the user. Nobody can sign in meanwhile, since it could be the same user.
    Routine Ask(EnumeratorResult<DeleteUserResult> result, EnumeratorResult<int> returnCode) {
        store->isSigningOut = true;
        co_yield OnExit{[this] { store->isSigningOut = false; }};
        const auto request =
            requestFactory->Make(CreateUserDelete2Request, {noted.cloudId}, RequestPriority::Interactive);
        co_yield request->Execute();
        const auto& response = request->GetResponse();
        returnCode.value = response.GetReturnCode();
        // An earlier request may have deleted him, although its answer told of trouble.
        const bool isGone = response.WasSuccessful() || returnCode == ReturnCode::NotFound;
        result.value = {isGone, isGone ? "" : response.GetErrorInfo()};
        if (!isGone) co_return;
        store->ForgetPlayer(noted);
        userDeleted.Raise(noted);
    }

    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<IExternalAccountRepository> accounts;
    std::shared_ptr<IUserState> state;
    std::shared_ptr<UserStore> store;
    LocalStorageJSONObject<CloudUser> storage{"UserAccounts", "Deletion"};
    CloudUser noted = storage.Load();  // without an id: there is none
    bool isLeftOver = true;            // an earlier run of the game has noted it
};

// Signs out a player whose external account has no session any more.
class CloudUserCheckerSynchronizer final : public CloudSynchronizable<void> {
public:
    CloudUserCheckerSynchronizer(std::shared_ptr<IExternalAccountRepository> accounts,
                                 std::shared_ptr<IUserCache> users, std::shared_ptr<IUserState> state)
        : accounts(std::move(accounts)), users(std::move(users)), state(std::move(state)) {}

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::User; }
    SynchronizationFrequency GetSynchronizationFrequency() const override { return SynchronizationFrequency::Resume; }
    Routine Synchronize() override {
        while (!accounts->AreAllInitialized()) co_yield NextFrame{};
        if (!IsLeftOver()) co_return;
        co_yield state->sessionEnded.InvokeAll();
        if (IsLeftOver()) co_yield state->ClearUser({});
    }

private:
    bool IsLeftOver() const { return !accounts->IsSessionValid() && users->HasValidUser(); }

    std::shared_ptr<IExternalAccountRepository> accounts;
    std::shared_ptr<IUserCache> users;
    std::shared_ptr<IUserState> state;
};

}  // namespace

UserSynchronizationSystem UserSynchronizationSystemBuilder::Build() {
    const auto& [requestFactory, synchronizer, authentication, context, accounts] = needed;
    const auto store = std::make_shared<UserStore>();
    const auto registrator = std::make_shared<UserRegistrator>(requestFactory, accounts, store);
    const auto state = std::make_shared<UserState>(requestFactory, registrator, store);
    context->Register("userId", [store] { return store->HasValidUser() ? store->GetUser()->cloudId : ""; });
    authentication->Register(std::make_shared<UserAuthenticationProvider>(store));
    synchronizer->RegisterCloudSynchronizable(registrator);
    synchronizer->RegisterCloudSynchronizable(std::make_shared<CloudUserCheckerSynchronizer>(accounts, store, state));
    const auto deletion = std::make_shared<UserDeletion>(requestFactory, accounts, state, store);
    synchronizer->RegisterCloudSynchronizable(deletion);
    return {registrator, store, state, registrator, deletion};
}
template BuilderInfo BuilderOf<UserSynchronizationSystemBuilder>();
