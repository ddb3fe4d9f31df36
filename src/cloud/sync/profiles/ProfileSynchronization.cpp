#include "cloud/sync/ProfileSynchronization.h"

#include "boot/BuilderOf.h"
#include "cloud/client/UserRecords.h"
#include "cloud/sync/ProfileSynchronizationSystemBuilder.h"
#include "cloud/sync/profiles/DefaultProfileData.h"
#include "runtime/HashtableDifference.h"
#include "runtime/LocalStorage.h"
#include "runtime/Random.h"

namespace {

struct ProfileEventBase {
    std::string profileId, profileAvatarType;
    static void Describe(auto& type) {
        type.Parameter("ProfileId", &ProfileEventBase::profileId)
            .Parameter("ProfileAvatarType", &ProfileEventBase::profileAvatarType);
    }
};
struct ProfileCreatedEvent : ProfileEventBase {
    static void Describe(auto& type) {
        type.template Extends<ProfileEventBase>().With(AnalyticsEvent{"profileCreated"});
    }
};
struct ProfileEditedEvent : ProfileEventBase {
    static void Describe(auto& type) {
        type.template Extends<ProfileEventBase>().With(AnalyticsEvent{"profileEdited"});
    }
};

std::optional<Profile> Read(const CloudResponse<ProfileResult>& response) {
    const std::optional<ProfileDTO>& told = response.GetResult().profile;
    if (!response.WasSuccessful() || !told || told->id.empty()) return {};
    const auto orEmpty = [](const Json& table) { return table.AsTable() ? table : Json(JsonTable()); };
    const AvatarDTO avatar = told->avatar.value_or(AvatarDTO());
    return Profile{.id = told->id,
                   .name = told->userName,
                   .avatar = {.id = avatar.value, .type = avatar.type, .features = orEmpty(avatar.features)},
                   .country = told->country,
                   .userId = told->userId,
                   .deviceId = told->deviceId,
                   .publicData = orEmpty(told->publicData)};
}

struct WasAsked {};

class ProfileSynchronizer final : public CloudSynchronizable<WasAsked>, public IProfileAccess {
public:
    ProfileSynchronizer(std::shared_ptr<RequestFactory> requestFactory, std::shared_ptr<IAnalytics> analytics,
                        std::shared_ptr<PublicDataProvider> publicData)
        : requestFactory(std::move(requestFactory)),
          analytics(std::move(analytics)),
          publicData(std::move(publicData)) {
        if (Profile stored = storage.Load(); !stored.id.empty()) local = std::move(stored);
    }

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::Device; }

    Routine Synchronize(EnumeratorResult<std::optional<WasAsked>> result) override {
        if (!local) co_return;
        co_yield AskCloud({});
        result.value.emplace();
    }

    // The player may have changed his name or signed out since the run began. So this uses the profile that the backend
    // has told last.
    void OnNewData(const WasAsked&) override {
        std::optional<Profile> current = cloud ? cloud : local;
        if (!current) return;
        current->publicData = publicData->RecreateData();
        SetLocal(std::move(current));
    }

    const std::optional<Profile>& GetLocalProfile() const override { return local; }
    void ClearCachedCloudProfile() override { cloud.reset(); }
    void ClearCache() override {
        SetLocal({});
        cloud.reset();
    }

    Routine Synchronize(EnumeratorResult<std::optional<Profile>> result) override {
        co_yield AskCloud(result);
        OnNewData({});
        profileSynchronized.Raise();
    }

    Routine EnsureProfileExists(EnumeratorResult<std::optional<Profile>> result) override {
        while (isEnsuring) co_yield NextFrame{};  // two runs at once would create two profiles
        isEnsuring = true;
        co_yield OnExit{[this] { isEnsuring = false; }};
        if (!local) co_yield Synchronize(result);
        if (!local && isKnownMissing) {
            const DefaultProfileData& data = DefaultProfileData::Instance();
            const auto draw = [](const std::vector<std::string>& texts) {
                return texts.empty() ? "" : texts[DrawUnrepeatable(static_cast<int>(texts.size()))];
            };
            const Avatar avatar{.id = draw(data.defaultProfileAvatarIds), .type = data.defaultProfileAvatarType};
            co_yield Send(true, draw(data.defaultProfileNames), avatar, result);
        }
        result.value = local;
    }

    Routine SetProfileInformation(std::string name, std::optional<Avatar> avatar,
                                  EnumeratorResult<bool> isSuccessful) override {
        EnumeratorResult<std::optional<Profile>> result;
        co_yield Send(!local, std::move(name), std::move(avatar), result);
        isSuccessful.value = result.value.has_value();
    }

private:
    // Gives the profile that the backend has in the end, or nothing.
    Routine AskCloud(EnumeratorResult<std::optional<Profile>> result) {
        result.value.reset();
        isKnownMissing = false;
        if (!cloud) {
            const auto request = requestFactory->Make(CreateGetProfileRequest, {}, RequestPriority::Default);
            co_yield request->Execute();
            // When the answer is missing or damaged, a profile may exist nevertheless, and creating a new one would
            // replace it.
            const auto& response = request->GetResponse();
            if (!response.WasSuccessful()) co_return;
            cloud = Read(response);
            isKnownMissing = !response.GetResult().profile;
            if (!cloud && !isKnownMissing) co_return;
        }
        if (!cloud) {
            if (local) co_yield Send(true, local->name, local->avatar, result);
            co_return;
        }
        result.value = cloud;
        if (!HashtableDifference::AnyDifference(cloud->publicData, publicData->RecreateData())) co_return;
        EnumeratorResult<std::optional<Profile>> updated;
        co_yield Send(false, {}, {}, updated);
        if (updated.value) result.value = updated.value;
    }

    // Sends the profile. A name or avatar that isn't given stays as it is.
    Routine Send(bool isNew, std::optional<std::string> name, std::optional<Avatar> avatar,
                 EnumeratorResult<std::optional<Profile>> result) {
        result.value.reset();
        CreateOrUpdateProfileParameters told{.userName = std::move(name), .publicData = publicData->RecreateData()};
        if (avatar) told.avatar = AvatarDTO{.type = avatar->type, .value = avatar->id, .features = avatar->features};
        const auto request = isNew ? requestFactory->Make(CreateCreateProfileRequest, told, RequestPriority::Default)
                                   : requestFactory->Make(CreateUpdateProfileRequest, told, RequestPriority::Default);
        co_yield request->Execute();
        result.value = Read(request->GetResponse());
        if (!result.value) co_return;
        cloud = result.value;
        SetLocal(result.value);
        if (isNew)
            analytics->LogEvent(ProfileCreatedEvent{{cloud->id, cloud->avatar.type}});
        else
            analytics->LogEvent(ProfileEditedEvent{{cloud->id, cloud->avatar.type}});
    }

    void SetLocal(std::optional<Profile> changed) {
        local = std::move(changed);
        storage.Save(local.value_or(Profile()));
    }

    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<PublicDataProvider> publicData;
    LocalStorageJSONObject<Profile> storage{"ProfileSynchronization", "localProfileStorage"};
    std::optional<Profile> local, cloud;
    bool isEnsuring = false;
    bool isKnownMissing = false;  // the backend has said that there is none
};

}  // namespace

ProfileSynchronizationSystem ProfileSynchronizationSystemBuilder::Build() {
    const auto& [synchronizer, requestFactory, analytics] = needed;
    const auto publicData = std::make_shared<PublicDataProvider>();
    const auto profiles = std::make_shared<ProfileSynchronizer>(requestFactory, analytics, publicData);
    synchronizer->RegisterCloudSynchronizable(profiles);
    return {publicData, profiles};
}
template BuilderInfo BuilderOf<ProfileSynchronizationSystemBuilder>();
