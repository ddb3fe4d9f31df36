#pragma once

#include "analytics/Analytics.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/InventoryItem.h"
#include "levels/LevelCollection.h"
#include "liveops/SoundRewards.h"
#include "liveops/eventmaps/MapFeature.h"
#include "platform/Configuration.h"
#include "runtime/SingletonAsset.h"

// ---- What authors write

// What a level of the map leads to, beside its asset in the level database.
struct LevelConnection final : LevelMetaData {
    int completedLevelSteps = 0;  // how many dots the player climbs when he wins the level
    int failedLevelSteps = 0;     // how many he moves when he loses it: less than 0 for a slide
    bool treasureLevel = false;   // whether the first victory opens a chest

    static void Describe(auto& type) {
        type.template Extends<LevelMetaData>()
            .Json("completedLevelSteps", &LevelConnection::completedLevelSteps)
            .Json("failedLevelSteps", &LevelConnection::failedLevelSteps)
            .Json("treasureLevel", &LevelConnection::treasureLevel);
    }
};

// A face of the wheel: steps, or without them one piece of an item.
struct WheelSlot {
    int stepsToAdd = 0;
    InventoryItem item;

    bool IsReward() const { return stepsToAdd == 0; }
    static void Describe(auto& type) {
        type.Field("stepsToAdd", &WheelSlot::stepsToAdd).Field("item", &WheelSlot::item);
    }
};

class SlidesAndLaddersSetup final : public SingletonAsset<SlidesAndLaddersSetup> {
public:
    static constexpr std::string_view resourcePath = "EventMaps/SlidesAndLaddersSetup";
    static void Describe(auto& type) {
        type.template Extends<Asset>().Field("wheelSlots", &SlidesAndLaddersSetup::wheelSlots);
    }
    std::vector<WheelSlot> wheelSlots;  // around the wheel; each is drawn as often as the others
};

struct SlidesAndLaddersConfig {
    int LevelRequired = 0;
    FeatureNotificationSettings NotificationSettings;
    std::vector<ItemAmount> LevelRewards, SlidesRewards;  // one of these for a chest, one of those for a slide

    static void Describe(auto& type) {
        type.With(ConfigProvider{"SlidesAndLaddersConfig"})
            .Json("LevelRequired", &SlidesAndLaddersConfig::LevelRequired)
            .Json("FeatureNotificationSettings", &SlidesAndLaddersConfig::NotificationSettings);
        type.Json("LevelRewards", &SlidesAndLaddersConfig::LevelRewards)
            .Json("SlidesRewards", &SlidesAndLaddersConfig::SlidesRewards);
    }
};

struct SlidesAndLaddersMetaData final : FeatureMetaData {
    std::vector<ItemAmount> Rewards;  // in the chest at the end, with what slides have added
    static void Describe(auto& type) { type.Json("Rewards", &SlidesAndLaddersMetaData::Rewards); }
};

// ---- What is stored

struct SlidesAndLaddersInstanceCustomData final : MapFeatureInstanceCustomData {
    // The result of the last level. A level counts as lost as soon as it has begun, in case the game is closed in it.
    // Older versions also stored Completed and WheelSpin, because they showed a change before they stored it.
    enum class ResultState : int { None = 0, Completed = 1, Failed = 2, WheelSpin = 3 };

    ResultState State = ResultState::None;
    std::string PlayingDevice;           // on which that level was begun: others can't know how it goes
    int FarthestUnlockedLevelIndex = 0;  // where the player stands: the only dot that he can play
    int CurrentLevelIndex = 0;           // the same
    std::vector<int> RewardsClaimed;     // levels whose chest was opened
    int NumberOfCurrentWheelSpins = 1;   // since the last level; only the first of them can win an item
    bool CanSpinWheel = true;
    std::vector<ItemAmount> AddedChestRewards;  // from slides
    std::vector<int> CompletedLevels;
    bool CompletedFeature = false;  // the chest at the end was paid
    int SpinCount = 0;
    int Revision = 0;  // grows with each change, so that a player who has slid down stays there on all devices

    static void Describe(Description<SlidesAndLaddersInstanceCustomData>& type);
};

// What the player has been told, once for all events of this kind.
struct SlidesAndLaddersPersistableState {
    bool HasShownTutorial = false;            // he has spun the wheel
    bool HasShownAdditionalTutorial = false;  // he knows slides and ladders

    void MergeFromOther(const SlidesAndLaddersPersistableState& newest, const SlidesAndLaddersPersistableState* last);
    static void Describe(auto& type) {
        type.With(PrivateSettings<SlidesAndLaddersPersistableState>("sal"))
            .Json("hst", &SlidesAndLaddersPersistableState::HasShownTutorial)
            .Json("hsat", &SlidesAndLaddersPersistableState::HasShownAdditionalTutorial);
    }
};

// ---- The event

// A wheel moves the player along a way of dots. A won level may lift him by a ladder, a lost one may send him down a
// slide, and the last dot is a chest. Every move is stored at once, with all that it brings; the map shows it later.
class SlidesAndLaddersHandler final
    : public MapFeatureHandler<MapFeature, SlidesAndLaddersInstanceCustomData, SlidesAndLaddersMetaData> {
public:
    SlidesAndLaddersHandler(const MapFeatureServices& services, std::shared_ptr<IUserSettings> settings,
                            std::shared_ptr<IAnalytics> analytics)
        : MapFeatureHandler(services), settings(std::move(settings)), analytics(std::move(analytics)) {}

    // ---- The way
    int DotCount() const;
    bool IsChest(int dot) const { return dot == DotCount() - 1; }  // the chest at the end of the map
    const LevelConnection& Connection(int dot) const;
    int Destination(int dot, bool isWon) const;  // the same dot when its level leads nowhere
    bool IsLadder(int dot) const { return Destination(dot, true) > dot; }
    bool IsSlide(int dot) const { return Destination(dot, false) < dot; }
    int ChestRank(int dot) const;  // among the levels with chests, from 1 on; 0 for others

    // ---- The player
    int Position() const;
    bool CanSpinWheel() const;
    bool IsReadyToPlay(int dot) const;
    bool IsCompleted(int dot) const;
    bool HasChest(int dot) const;  // that he can still win
    bool HasPrize() const override { return IsRunning() && !IsFinished() && IsChest(Position()); }
    SlidesAndLaddersPersistableState& Lessons() const {
        return settings->GetSettings<SlidesAndLaddersPersistableState>();
    }

    // ---- What happens to him
    void DotTapped(int dot);
    struct Spin {
        int face;  // of the setup
        WheelSlot slot;
        int from, to;
    };
    std::optional<Spin> SpinWheel();

    struct LevelResult {
        int level, reached;
        bool isWon;
        std::vector<ItemAmount> chest, slideReward;
    };
    void LevelStarted(int dot);
    void LevelLeft(int dot, const std::string& sessionId);  // without a shot
    // Stores the result and what follows from it. Nothing when another device has moved on meanwhile.
    std::optional<LevelResult> LevelEnded(int dot, bool isWon, const std::string& sessionId);
    std::optional<LevelResult> EndInterruptedLevel();

    MapIdentifier Map() const override { return "SlidesAndLadders"; }
    bool IsSwitchedOn() const override { return DotCount() > 1; }
    bool IsFinished() const override;
    std::optional<LevelAccomplishment> Result(int dot) const override;

    std::string_view FeatureType() const override { return "slides-and-ladders"; }
    int MetaDataVersion() const override { return 1; }
    bool IsSound(const FeatureData& planned) const override {
        const auto metaData = GetMetaData(planned);
        return metaData->Rewards.empty() || std::ranges::any_of(metaData->Rewards, IsSoundReward);
    }
    std::optional<Json> UpgradeMetaData(const Json&, int, int) override { return std::nullopt; }
    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override {
        return Config()->NotificationSettings;
    }
    std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const override;

private:
    std::shared_ptr<const SlidesAndLaddersConfig> Config() const {
        return services.configuration->GetConfig<SlidesAndLaddersConfig>();
    }
    int LevelRequired() const override { return Config()->LevelRequired; }
    int LevelReached() const override;  // the farthest that is won
    std::vector<ItemAmount> ConfiguredRewards() const override;
    bool GiveReward() override;
    std::string StartView() const override { return "SlidesAndLaddersRewardInfoView"; }
    std::string EndView() const override { return "SlidesAndLaddersEndView"; }
    std::shared_ptr<IFlow> CreateMapFlow() override;
    void MergeProgress(SlidesAndLaddersInstanceCustomData& merged, const SlidesAndLaddersInstanceCustomData& current,
                       const SlidesAndLaddersInstanceCustomData& cloud) override;
    void Store(SlidesAndLaddersInstanceCustomData& record, int position);

    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IAnalytics> analytics;
};
