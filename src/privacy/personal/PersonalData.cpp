#include "privacy/PersonalData.h"

#include <optional>
#include <string>
#include <vector>

#include "boot/BuilderOf.h"
#include "privacy/PersonalDataSystemBuilder.h"
#include "runtime/Codecs.h"
#include "runtime/LocalStorage.h"

namespace {

struct PersonalDataEvent {
    using Text = std::optional<std::string>;
    Text externalId, email, profileName, firstName, lastName, displayName, profileCountry, accountType;
    Text advertisingId, advertisingIdType;
    std::string deviceId;
    Text identifierForVendor, appSetId, androidId, appCenterCrashesInstallId;

    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"personalData"})
            .Parameter("ExternalId", &PersonalDataEvent::externalId)
            .Parameter("Email", &PersonalDataEvent::email);
        type.Parameter("ProfileName", &PersonalDataEvent::profileName)
            .Parameter("FirstName", &PersonalDataEvent::firstName)
            .Parameter("LastName", &PersonalDataEvent::lastName)
            .Parameter("DisplayName", &PersonalDataEvent::displayName);
        type.Parameter("ProfileCountry", &PersonalDataEvent::profileCountry)
            .Parameter("AccountType", &PersonalDataEvent::accountType)
            .Parameter("AdvertisingId", &PersonalDataEvent::advertisingId)
            .Parameter("AdvertisingIdType", &PersonalDataEvent::advertisingIdType);
        type.Parameter("DeviceId", &PersonalDataEvent::deviceId)
            .Parameter("IdentifierForVendor", &PersonalDataEvent::identifierForVendor)
            .Parameter("AppSetId", &PersonalDataEvent::appSetId)
            .Parameter("AndroidId", &PersonalDataEvent::androidId);
        type.Parameter("AppCenterCrashesInstallId", &PersonalDataEvent::appCenterCrashesInstallId);
    }

    // A digest of all values. Players have stored it, so if the order of the values or the version at the end changes,
    // everybody reports once more.
    std::string Digest() const {
        std::string values;
        for (const Text& value : {externalId, email, profileName, firstName, lastName, displayName, profileCountry,
                                  accountType, advertisingId, advertisingIdType, Text(deviceId), identifierForVendor,
                                  appSetId, androidId, appCenterCrashesInstallId})
            values += value.value_or("");
        return Codecs::CreateMd5(values + "v1");
    }
};

std::optional<std::string> IfKnown(const std::string& text) {
    return text.empty() ? std::nullopt : std::optional(text);
}

class PersonalData final : public IPersonalData {
public:
    PersonalData(std::shared_ptr<IAccount> account, std::shared_ptr<ISystemInfo> systemInfo,
                 std::shared_ptr<IFacebookCache> socialProfile, std::shared_ptr<ICrashReporterPlugin> crashReporter,
                 std::shared_ptr<ITrackingStatus> tracking, std::shared_ptr<IAnalytics> analytics,
                 IApplicationLifeCycleEvents& lifeCycle)
        : account(std::move(account)),
          systemInfo(std::move(systemInfo)),
          socialProfile(std::move(socialProfile)),
          crashReporter(std::move(crashReporter)),
          tracking(std::move(tracking)),
          analytics(std::move(analytics)) {
        const auto follow = [this](auto&... events) {
            (moments.push_back(events.Subscribe([this] { Update(); })), ...);
        };
        follow(lifeCycle.bootCompleted, lifeCycle.applicationWillEnterForeground, this->account->loggedIn,
               this->account->loggedOut, this->account->profileSynced);
        moments.push_back(this->tracking->onStatusChanged.Subscribe([this](TrackingAuthorizationStatus) { Update(); }));
    }

    bool Update() override {
        const PersonalDataEvent current = Read();
        std::string digest = current.Digest();
        if (digest == reported) return false;
        reported = std::move(digest);
        storage.Save(reported);
        analytics->LogEvent(current);
        return true;
    }

private:
    PersonalDataEvent Read() const {
        PersonalDataEvent event;
        if (const auto user = account->GetExternalUser()) {
            event.externalId = IfKnown(user->id);
            event.email = IfKnown(user->email);
            event.firstName = IfKnown(user->firstName);
            event.displayName = IfKnown(user->displayName);
            event.accountType = IfKnown(user->accountType);
        }
        if (const auto& profile = account->GetProfile()) {
            event.profileName = IfKnown(profile->name);
            event.profileCountry = IfKnown(profile->country);
        }
        event.lastName = IfKnown(socialProfile->GetFacebookUser().LastName);
        event.advertisingId = IfKnown(systemInfo->GetAdvertisingId());
        event.advertisingIdType = IfKnown(systemInfo->GetAdvertisingIdType());
        event.deviceId = systemInfo->GetDeviceId();
        event.appSetId = IfKnown(systemInfo->GetAppSetId());
        event.androidId = IfKnown(systemInfo->GetAndroidId());
        event.appCenterCrashesInstallId = IfKnown(crashReporter->GetInstallId());
        return event;
    }

    std::shared_ptr<IAccount> account;
    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<IFacebookCache> socialProfile;
    std::shared_ptr<ICrashReporterPlugin> crashReporter;
    std::shared_ptr<ITrackingStatus> tracking;
    std::shared_ptr<IAnalytics> analytics;
    PlayerPrefsSignedString storage{"personal-data", "personal-properties"};
    std::string reported = storage.Load();
    std::vector<Subscription> moments;
};

}  // namespace

PersonalDataSystem PersonalDataSystemBuilder::Build() {
    const auto& [account, systemInfo, socialProfile, crashReporter, tracking, analytics, lifeCycle] = needed;
    return {std::make_shared<PersonalData>(account, systemInfo, socialProfile, crashReporter, tracking, analytics,
                                           *lifeCycle)};
}
template BuilderInfo BuilderOf<PersonalDataSystemBuilder>();
