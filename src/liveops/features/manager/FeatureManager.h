#pragma once

#include "liveops/features/manager/FeatureClock.h"
#include "liveops/features/manager/FeatureDownloads.h"
#include "liveops/features/manager/FeatureReminders.h"
#include "liveops/features/manager/FeatureSchedule.h"
#include "liveops/features/manager/MetaDataReader.h"
#include "liveops/features/manager/StartedFeatures.h"
#include "liveops/features/reports/FeatureReports.h"
#include "runtime/Fiber.h"

struct FeatureManagerServices {
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<ITimeTracker> timeTracker;
    std::shared_ptr<IVantrelDateTime> deviceClock;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IFeaturesCloud> cloud;
    std::shared_ptr<LocalNotifications::IScheduler> notifications;
    std::shared_ptr<IPrerequisites> prerequisites;
    std::shared_ptr<IFeatureAssetBundles> bundles;
    std::shared_ptr<IFeatureUrlFileCaching> files;
};

class FeatureManager final : public IFeatureManager,
                             public IFeaturesObserver,
                             public std::enable_shared_from_this<FeatureManager> {
public:
    enum class AvailabilityState : int { Upcoming = 0, Available = 1, Unavailable = 2 };

    explicit FeatureManager(FeatureManagerServices services);
    ~FeatureManager() override;
    static FeatureManager* Current();  // null while there is none

    void RegisterFeatureHandler(std::shared_ptr<IFeatureTypeHandler> handler) override;
    void RegisterFeatureHandlers(std::vector<std::shared_ptr<IFeatureTypeHandler>> given) override;
    const std::vector<std::shared_ptr<IFeatureTypeHandler>>& GetAllFeatureHandlers() const override {
        return started.Handlers();
    }
    std::shared_ptr<IFeatureTypeHandler> HandlerOf(std::string_view type) const { return started.HandlerOf(type); }

    std::vector<FeatureData> GetAvailableFeatures(const IFeatureTypeHandler& handler) const override;
    std::optional<FeatureData> GetAvailableFeature(const IFeatureTypeHandler& handler) const override;
    std::optional<FeatureData> GetFeature(const IFeatureTypeHandler& handler) const override;
    std::optional<FeatureData> GetFeature(const IFeatureTypeHandler& handler, std::string_view id) const override;
    std::vector<FeatureData> GetFeatures(const IFeatureTypeHandler& handler) const override;
    std::vector<FeatureData> GetAllCloudUpcomingFeatures() const override;
    AvailabilityState GetAvailabilityForFeature(const FeatureData& feature) const;
    void OnReceiveFeaturesFromServer(const SynchronizationData& received) override;
    void UpdateFeatureLists(std::function<void(const std::string& error)> callback) override;
    Routine WaitForFeatureListUpdate() override;

    std::vector<FeatureInstance> GetActivatedFeatures(const IFeatureTypeHandler& handler) const override;
    FeatureInstance GetActivatedFeature(const IFeatureTypeHandler& handler) const override;
    FeatureInstance GetActivatedFeature(const IFeatureTypeHandler& handler, std::string_view id) const override;
    std::vector<FeatureInstance> GetAllActivatedFeatures() const override;
    std::vector<std::string> GetAllMainMapActiveFeatureTypes() const override;
    std::vector<FeatureInstance> GetActivatedFeaturesUnfiltered(const IFeatureTypeHandler& handler) const override {
        return started.Of(handler);
    }
    std::vector<FeatureInstance> GetAllActivatedFeaturesUnfiltered() const override;
    bool IsFeatureDeactivated(std::string_view id) const override { return started.HasEnded(id); }
    std::vector<std::string> GetDeactivatedFeatureIds() const override;

    bool CanActivateFeature(const IFeatureTypeHandler& handler) const override;
    bool CanActivateFeature(const IFeatureTypeHandler& handler, const FeatureData& feature) const override;
    bool CanActivateLocalFeature(const IFeatureTypeHandler& handler) const override;
    FeatureInstance ActivateFeature(IFeatureTypeHandler& handler) override;
    FeatureInstance ActivateFeature(IFeatureTypeHandler& handler, const FeatureData& feature) override;
    FeatureInstance ActivateLocalFeature(IFeatureTypeHandler& handler, int duration, Json metaData = {}) override;

    bool ShouldDeactivateFeature(const IFeatureTypeHandler& handler) const override;
    bool ShouldDeactivateFeature(const IFeatureTypeHandler& handler, const FeatureInstance& instance) const override;
    void DeactivateFeature(const IFeatureTypeHandler& handler) override;
    void DeactivateFeature(const IFeatureTypeHandler& handler, FeatureInstance instance) override;

    std::int64_t ServerTime() const override { return clock.ServerTime(); }
    std::int64_t StabilizedServerTime() const override { return clock.StabilizedServerTime(); }
    bool IsDeviceTimeRight() const override;
    int GetTimeLeftToFeatureStart(const FeatureData& feature) const override;
    int GetTimeLeftToFeatureDurationEnd(const FeatureInstance& instance) const override;
    int GetStabilizedTimeLeftToFeatureDurationEnd(const FeatureInstance& instance) const override;
    int GetStabilizedTimeLeftToFeatureDurationEnd(const IFeatureTypeHandler& handler) const override;
    int GetStabilizedTimePassedSinceFeatureActivation(const FeatureInstance& instance) const override;
    int GetStabilizedTimeLeftToFeatureActivationWindowClose(const FeatureData& feature) const override;

    std::shared_ptr<FeatureTypeCustomData> GetFeatureTypeCustomData(const IFeatureTypeHandler& handler) const override;
    void Save() override { services.settings->SaveLocalSettings(); }
    void RenewReminders(const IFeatureTypeHandler& handler) override;
    std::shared_ptr<Texture> LoadTextureFromCache(const IFeatureTypeHandler& handler,
                                                  const std::string& url) const override {
        return services.files->LoadTextureFromCache(handler, url);
    }

    // The moments at which the world changes.
    void ServerTimeUpdated(std::int64_t serverTime);
    void FadedToBlack();
    void ApplicationWillEnterForeground();

    // Used when the states of two devices are merged.
    FeatureReports& Reports() const { return reports; }
    const FeatureData* FindPlanned(const FeatureData& feature) const;  // in the present schedule
    // Of too many ended instances the first are forgotten. This moves those that are still planned to the end, for they
    // would start again.
    void KeepInMind(std::vector<std::string>& ended) const;
    // Updates a running instance with what is planned for it now.
    static void Renew(ActivatedFeatureInstanceData& running, FeatureData planned, const IFeatureTypeHandler& handler);
    // Ends instances whose settings can't be brought to the present layout.
    void UpgradeOutdatedMetaData(IFeatureTypeHandler& handler);

protected:
    std::shared_ptr<const void> GetDecodedMetaData(const FeatureData& feature, const TypeInfo& type) const override {
        return metaData.Decode(feature, type);
    }

private:
    void VerifySingleInstanceFeature(const IFeatureTypeHandler& handler) const;
    bool IsVersionCompatible(const FeatureData& feature, const IFeatureTypeHandler& handler) const;

    void RemoveSurplus();
    void UpgradePlanned();
    void FollowSchedule(IFeatureTypeHandler& handler, const std::vector<std::string>& reportedRunning);
    void Guard(const IFeatureTypeHandler& handler, const char* name, const std::function<void()>& action);
    void ReportAvailability();
    Routine RefreshLists(std::function<void(const std::string& error)> callback);

    FeatureManagerServices services;
    // When the device was switched on, by the date that it had at the start of the game.
    const std::int64_t dateAtStart;
    FeatureClock clock;
    mutable FeatureReports reports;
    mutable MetaDataReader metaData{reports};
    StartedFeatures started;
    FeatureReminders reminders;
    FeatureDownloads downloads;
    bool hasRegisteredAll = false;

    FeatureSchedule schedule;
    bool hasSchedule = false;  // the backend has sent one in this run

    std::shared_ptr<Fiber> updateFiber;
    Subscription bundlesUpdated, settingsSynced;
};
