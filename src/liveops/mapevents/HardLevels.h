// A live event that makes a stretch of levels hard for a while: they are played with the parameters that each level has
// for this, and wear horns on the map. Several stretches may run at once.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "levels/IMainProgression.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "platform/MapPopupManager.h"

class IConfigurationManager;

struct HardLevelsMetaData final : FeatureMetaData {
    struct HardLevelRange {  // both ends belong to it
        int FromHumanNumber = 0, ToHumanNumber = -1;
        static void Describe(auto& type) {
            type.Json("FromHumanNumber", &HardLevelRange::FromHumanNumber)
                .Json("ToHumanNumber", &HardLevelRange::ToHumanNumber);
        }
        bool Contains(int humanNumber) const { return humanNumber >= FromHumanNumber && humanNumber <= ToHumanNumber; }
    };
    std::string LevelDatabaseContext;  // as reports call the map: "main"
    HardLevelRange LevelRange;
    bool ShowInfoViews = false;  // whether the player is told of it

    static void Describe(auto& type) {
        type.Json("LevelDatabaseContext", &HardLevelsMetaData::LevelDatabaseContext)
            .Json("LevelRange", &HardLevelsMetaData::LevelRange)
            .Json("ShowInfoViews", &HardLevelsMetaData::ShowInfoViews);
    }
};

struct HardLevelsInstanceCustomData final : FeatureInstanceCustomData {
    bool ShowedStartedPopup = false;
    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>().Json("ShowedStartedPopup",
                                                                &HardLevelsInstanceCustomData::ShowedStartedPopup);
    }
};

class HardLevels final
    : public FeatureTypeHandler<HardLevelsInstanceCustomData, HardLevelsMetaData, FeatureTypeCustomData> {
public:
    HardLevels(std::weak_ptr<IFeatureManager> manager, std::shared_ptr<IMainProgression> progression)
        : FeatureTypeHandler(std::move(manager)), progression(std::move(progression)) {}

    Event<> OnHardLevelsChanged;
    bool IsLevelHard(const LevelProxy& level) const { return Find(level) != nullptr; }

    // The stretch that contains the level, or null. Of several, the first one counts.
    FeatureInstance Find(const LevelProxy& level) const;
    FeatureInstance Find(const std::string& id) const { return Manager().GetActivatedFeature(*this, id); }
    // A stretch whose last level the player has won.
    FeatureInstance FindCompleted() const;
    bool IsExpired(const FeatureInstance& stretch) const { return Manager().ShouldDeactivateFeature(*this, stretch); }
    bool WasShown(const FeatureInstance& stretch) const {
        return stretch->GetCustomInstanceData<HardLevelsInstanceCustomData>().ShowedStartedPopup;
    }
    int SecondsLeft(const FeatureInstance& stretch) const;

    void RefreshFeatures();  // begins what is offered, and ends what has run out before the player came to it
    void MarkAsShown(const std::string& id);  // a stretch with a limited duration begins with this call
    void End(const std::string& id);

    std::string_view FeatureType() const override { return "hard-levels"; }
    bool AllowMultipleFeatureInstances() const override { return true; }
    bool IsMainMapFeature() const override { return true; }
    int MetaDataVersion() const override { return 3; }
    bool IsSound(const FeatureData& planned) const override;
    std::optional<Json> UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) override;

private:
    void MergeFeatureInstanceStates(HardLevelsInstanceCustomData& merged, const HardLevelsInstanceCustomData& current,
                                    const HardLevelsInstanceCustomData& cloud) override {
        merged.ShowedStartedPopup = current.ShowedStartedPopup || cloud.ShowedStartedPopup;
    }
    void MergeFeatureTypeState(FeatureTypeCustomData&, const FeatureTypeCustomData&,
                               const FeatureTypeCustomData&) override {}

    std::shared_ptr<IMainProgression> progression;
};

// "MainMapHardLevelsCompletedPopup", "…ExpiredPopup", "…ReachedPopup" and "…ReminderPopup". Being asked is what lets
// stretches begin and end.
std::vector<std::shared_ptr<IMapPopup>> MakeHardLevelsPopups(const std::shared_ptr<HardLevels>& hardLevels,
                                                             std::shared_ptr<IMainProgression> progression,
                                                             std::shared_ptr<IConfigurationManager> configuration);
