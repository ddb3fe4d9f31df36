// A live event: some pictures in a row, each shown twice, and in each second copy five things differ. Whoever finds
// them all in time, picture after picture, wins a prize. docs/live.md says how a puzzle is made.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "inventory/InventoryItem.h"
#include "levels/IMainProgression.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "map/MapFlow.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

class IInventoryManager;

struct FindTheDifferenceMetaData final : FeatureMetaData {
    struct FindTheDifferencePuzzleData {
        std::string PuzzleID;  // a template in Resources/FindTheDifference
        float TimeLimitSeconds = 0;
        static void Describe(auto& type) {
            type.Json("PuzzleID", &FindTheDifferencePuzzleData::PuzzleID)
                .Json("TimeLimitSeconds", &FindTheDifferencePuzzleData::TimeLimitSeconds);
        }
    };
    int RequiredLevel = 0;  // the farthest that the player must have reached
    std::vector<ItemAmount> Rewards;
    std::vector<FindTheDifferencePuzzleData> Puzzles;

    static void Describe(auto& type) {
        type.Json("RequiredLevel", &FindTheDifferenceMetaData::RequiredLevel)
            .Json("Rewards", &FindTheDifferenceMetaData::Rewards)
            .Json("Puzzles", &FindTheDifferenceMetaData::Puzzles);
    }
};

struct FindTheDifferenceConfig {
    bool FeatureEnabled = false;
    // For the game that each player gets once, without the backend.
    int MaxPlayTimeDurationLocal = 0;  // seconds
    FindTheDifferenceMetaData LocalGameConfig;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"FindTheDifferenceConfig"})
            .Json("Enabled", &FindTheDifferenceConfig::FeatureEnabled)
            .Json("MaxPlayTimeDuration", &FindTheDifferenceConfig::MaxPlayTimeDurationLocal)
            .Json("LocalGameConfig", &FindTheDifferenceConfig::LocalGameConfig);
    }
};

struct FindTheDifferenceInstanceCustomData final : FeatureInstanceCustomData {
    bool PuzzlesCompleted = false;  // the prize waits
    bool RewardsClaimed = false;    // it was given, and the instance is about to end
    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>()
            .Json("pc", &FindTheDifferenceInstanceCustomData::PuzzlesCompleted)
            .Json("rc", &FindTheDifferenceInstanceCustomData::RewardsClaimed);
    }
};
struct FindTheDifferenceCustomData final : FeatureTypeCustomData {
    bool HasEverStartedLocalFeature = false;
    static void Describe(auto& type) {
        type.template Extends<FeatureTypeCustomData>().Json("clf",
                                                            &FindTheDifferenceCustomData::HasEverStartedLocalFeature);
    }
};

class FindTheDifferenceManager final
    : public FeatureTypeHandler<FindTheDifferenceInstanceCustomData, FindTheDifferenceMetaData,
                                FindTheDifferenceCustomData>,
      public std::enable_shared_from_this<FindTheDifferenceManager> {
public:
    struct Services {
        std::weak_ptr<IFeatureManager> features;
        std::shared_ptr<IMainProgression> progression;
        std::shared_ptr<IInventoryManager> inventory;
        std::shared_ptr<IConfigurationManager> configuration;
        std::shared_ptr<MapFacade> maps;  // only needed to play
    };
    explicit FindTheDifferenceManager(Services given)
        : FeatureTypeHandler(given.features), services(std::move(given)), config(services.configuration) {}

    // Tells the player's instance from others. Ask anew after each wait, because another device may have ended it.
    std::string RunningId() const;  // empty when there is none
    std::shared_ptr<const FindTheDifferenceMetaData> GetInstanceMetaData() const;
    bool IsShown() const;    // has its button, and can be played
    bool HasPrize() const;   // all puzzles are solved
    bool ShouldEnd() const;  // nothing is left to win

    bool CanStart() const;
    bool Start();  // false when it can't any more
    void End();
    void Complete(const std::string& id);                   // its last puzzle is solved
    std::optional<std::vector<ItemAmount>> ClaimRewards();  // gives the prize, and ends the instance

    // ---- What the player sees
    Routine Invite();     // asks the player, and lets him play if he wants to
    Routine ShowPrize();  // gives the prize, and then shows it

    // ---- As a live event
    std::string_view FeatureType() const override { return "find-the-difference"; }
    bool IsMainMapFeature() const override { return true; }
    int MetaDataVersion() const override { return 2; }
    bool IsSound(const FeatureData& planned) const override;
    // The pictures may come with new levels, after the schedule. Until then a running event keeps its own.
    bool CanChangeTo(const FeatureData& planned, const ActivatedFeatureInstanceData&) const override {
        return planned.IsLocal() || IsPlayable(*GetMetaData(planned));
    }
    std::optional<Json> UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) override;
    void GiveWhatWaits() override { ClaimRewards(); }

private:
    static bool HasSoundRewards(const FindTheDifferenceMetaData& metaData);
    static bool IsPlayable(const FindTheDifferenceMetaData& metaData);  // with what is here by now
    bool IsReady(const FindTheDifferenceMetaData& metaData) const;
    bool CanStartLocal() const;
    void MergeFeatureInstanceStates(FindTheDifferenceInstanceCustomData& merged,
                                    const FindTheDifferenceInstanceCustomData& current,
                                    const FindTheDifferenceInstanceCustomData& cloud) override;
    void MergeFeatureTypeState(FindTheDifferenceCustomData& merged, const FindTheDifferenceCustomData& current,
                               const FindTheDifferenceCustomData& cloud) override;

    Services services;
    ConfigGetter<FindTheDifferenceConfig> config;
};

// "FindTheDifferenceStartPopup", "…RewardPopup" and "…EndPopup".
std::vector<std::shared_ptr<IMapPopup>> MakeFindTheDifferencePopups(
    const std::shared_ptr<FindTheDifferenceManager>& manager);
