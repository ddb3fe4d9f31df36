#include "cloud/sync/FriendsSynchronization.h"

#include "boot/BuilderOf.h"
#include "cloud/client/UserSettingsRecords.h"
#include "cloud/sync/FriendsSynchronizationSystemBuilder.h"
#include "runtime/Stored.h"

namespace {

struct FriendsState {
    std::vector<UserSettingsForCloudUser> friendsSettings;
    std::vector<CloudUser> cloudUsers;

    static void Describe(auto& type) {
        type.Json("friendsSettings", &FriendsState::friendsSettings).Json("friendsUsers", &FriendsState::cloudUsers);
    }
};

class FriendsStore final : public IFriendsCache {
public:
    FriendsStore() {
        std::erase_if(state->cloudUsers, [](const CloudUser& user) { return user.externalId.empty(); });
    }
    const std::vector<CloudUser>& GetFriendsCloudUser() const override { return state->cloudUsers; }
    const std::vector<UserSettingsForCloudUser>& GetFriendsSettings() const override { return state->friendsSettings; }
    void Set(FriendsState changed) { state.Set(std::move(changed)); }

private:
    Stored<FriendsState> state{"UserSettings", "FriendData"};
};

struct HasArrived {};

class FriendsDataDownloader final : public CloudSynchronizable<HasArrived>,
                                    public IFriendsEvents,
                                    public IFriendsDataDownloader {
public:
    FriendsDataDownloader(std::shared_ptr<RequestFactory> requestFactory, std::shared_ptr<FriendsStore> store)
        : requestFactory(std::move(requestFactory)), store(std::move(store)) {}

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::User; }

    Routine Synchronize(EnumeratorResult<std::optional<HasArrived>> result) override {
        const auto request = requestFactory->Make(CreateGetFriendsDataRequest, {}, RequestPriority::Default);
        co_yield request->Execute();
        const auto& response = request->GetResponse();
        const GetFriendsDataResult& data = response.GetResult();
        if (!response.WasSuccessful() || (data.friends.empty() && data.settings.empty())) co_return;
        arrived = data;
        result.value.emplace();
    }

    void OnNewData(const HasArrived&) override {
        if (!arrived) return;  // the player whose friends these are has signed out since
        const GetFriendsDataResult data = *std::exchange(arrived, std::nullopt);
        FriendsState state;
        // The friends' secrets must not be kept on this device.
        for (const CloudUserDTO& user : data.friends)
            state.cloudUsers.push_back({.cloudId = user.id,
                                        .externalId = user.externalId,
                                        .displayName = user.displayName,
                                        .pushEnabled = user.pushEnabled});
        for (const FriendUserSettingsDTO& settings : data.settings)
            state.friendsSettings.push_back({settings.userId, settings.publicSettings, settings.version});
        store->Set(std::move(state));
        friendsAndSettingsSynchronized.Raise();
    }

    Routine UpdateFriendDataNow() override {
        EnumeratorResult<std::optional<HasArrived>> result;
        co_yield Synchronize(result);
        if (result.value) OnNewData(*result.value);
    }
    void ResetData() override {
        arrived.reset();
        store->Set({});
    }

private:
    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<FriendsStore> store;
    std::optional<GetFriendsDataResult> arrived;  // and not handed over yet
};

}  // namespace

FriendsSynchronizationSystem FriendsSynchronizationSystemBuilder::Build() {
    const auto& [requestFactory, synchronizer] = needed;
    const auto store = std::make_shared<FriendsStore>();
    const auto downloader = std::make_shared<FriendsDataDownloader>(requestFactory, store);
    synchronizer->RegisterCloudSynchronizable(downloader);
    return {store, downloader, downloader};
}
template BuilderInfo BuilderOf<FriendsSynchronizationSystemBuilder>();
