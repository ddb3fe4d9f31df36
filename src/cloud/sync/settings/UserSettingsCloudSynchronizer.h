#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>

#include "analytics/Analytics.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/UserSettingsRecords.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettingsManager.h"
#include "cloud/sync/settings/SettingsCompatibility.h"

// Does one thing at a time: tell the backend what has changed here, get its document for the first time, or join it
// with what is here once a session.
//
// An answer may get lost after the backend has taken a change. So each patch sets an id of its own in the document, and
// is kept, with the settings that it leads to, until an answer comes. When a newer document holds that id, it was made
// from those settings, and nothing is counted twice.
class UserSettingsCloudSynchronizer final : public IUserSettingsCloudSynchronizer,
                                            public std::enable_shared_from_this<UserSettingsCloudSynchronizer> {
public:
    UserSettingsCloudSynchronizer(std::shared_ptr<RequestFactory> requestFactory, std::shared_ptr<IAccount> account,
                                  std::shared_ptr<SettingsCompatibility> compatibility,
                                  std::shared_ptr<IUserSettingsProvider> views, std::shared_ptr<ISystemInfo> systemInfo,
                                  std::shared_ptr<IAnalytics> analytics);
    void SetStore(std::weak_ptr<UserSettingsManager> given) {
        weakStore = std::move(given);
        BeginWithPlayer();
    }

    // A second caller only waits for the first one, unless a session has begun or something has changed meanwhile.
    Routine Synchronize(EnumeratorResult<bool> isSuccessful) override;
    // Sends changes until the backend has all of them or can't be reached. Also hears what the player did on his other
    // devices: his game stays here when he is signed out, and is to know when he played last.
    Routine Upload();
    // Called when the player returns to the game, since the backend's document may have changed.
    void BeginSession();

private:
    using Store = std::shared_ptr<UserSettingsManager>;
    using OtherDevices = IUserSettings::OtherDevices;
    using Request = RequestFor<UserSettingsResult>;

    void BeginWithPlayer();
    Routine SynchronizeOnce(Store store, EnumeratorResult<bool> isSuccessful);
    Routine SendPatch(Store store, EnumeratorResult<bool> isSuccessful);
    Routine DownloadFirstTime(Store store, EnumeratorResult<bool> isSuccessful);
    Routine DownloadForSession(Store store, EnumeratorResult<bool> isSuccessful);
    Routine Create(Store store);
    Routine TakeDocument(Store store, UserSettingsDTO document, EnumeratorResult<bool> isSuccessful);
    Routine SwitchUser(Store store, UserSettingsDTO document);
    Routine BeginAnew();

    Request MakePatchRequest(const UserSettingsManager& store) const;
    std::string PatchPlace() const { return "privateSettings._patches." + systemInfo->GetDeviceId(); }
    Json LastPatchIn(const UserSettingsDTO& document) const;  // of this device
    bool HoldsPatch(const UserSettingsManager& store, const UserSettingsDTO& document) const;
    bool IsOwnerPresent(const UserSettingsManager& store) const;
    void ForgetFormerDocument(UserSettingsManager& store) const;
    bool Merge(UserSettingsManager& store, const UserSettingsDTO& document);
    bool MergeWithPatch(UserSettingsManager& store, const UserSettingsDTO& document);
    void MakePatch(UserSettingsManager& store);

    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<IAccount> account;
    std::shared_ptr<SettingsCompatibility> compatibility;
    std::shared_ptr<IUserSettingsProvider> views;
    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<IAnalytics> analytics;
    std::weak_ptr<UserSettingsManager> weakStore;

    bool isSynchronizing = false, wasSuccessful = false, hasDownloadedThisSession = false;
    bool isSessionNew = true;  // the backend wasn't asked since it began
    std::array<Subscription, 2> subscriptions;
};
