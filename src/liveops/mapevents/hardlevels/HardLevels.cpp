#include "liveops/mapevents/HardLevels.h"

#include <algorithm>

#include "boot/BuilderOf.h"
#include "liveops/mapevents/HardLevelsSystemBuilder.h"

namespace {

// The databases of levels outlive the game that runs the event.
class HardLevelsLevelDifficultyModifier final : public ILevelDifficultyModifier {
public:
    explicit HardLevelsLevelDifficultyModifier(std::weak_ptr<HardLevels> hardLevels)
        : hardLevels(std::move(hardLevels)) {}
    bool IsLevelHard(const LevelProxy& level) const override {
        const auto present = hardLevels.lock();
        return present && present->IsLevelHard(level);
    }

private:
    std::weak_ptr<HardLevels> hardLevels;
};

// Updates the dots on the screen as soon as the hard levels change. The player's face keeps walking.
class HardLevelsMapPlugin final : public IMapPlugin {
public:
    explicit HardLevelsMapPlugin(HardLevels& hardLevels) {
        changed = hardLevels.OnHardLevelsChanged.Subscribe([this] {
            if (map && map->MapView()) map->MapView()->Streamer().ForceRespawn();
        });
    }
    void ViewsCreated(MapContentController& content, MapFlow&) override {
        if (content.GetMapIdentifier() == "Main") map = &content;
    }
    void ViewsDestroyed(MapContentController& content) override {
        if (map == &content) map = nullptr;
    }

private:
    MapContentController* map = nullptr;
    Subscription changed;
};

}  // namespace

// Levels inside a gate have numbers of their own, so they are never part of a stretch.
FeatureInstance HardLevels::Find(const LevelProxy& level) const {
    if (!level.IsValid()) return nullptr;
    const std::vector<std::string> names = level.AnalyticsDescriptors();
    if (names.size() != 1) return nullptr;
    const int number = level.HumanNumber();
    for (const FeatureInstance& stretch : Manager().GetActivatedFeatures(*this)) {
        const auto settings = GetMetaData(stretch->GetFeatureData());
        if (settings && settings->LevelDatabaseContext == names[0] && settings->LevelRange.Contains(number) &&
            Manager().IsOn(*this, stretch))
            return stretch;
    }
    return nullptr;
}

FeatureInstance HardLevels::FindCompleted() const {
    const int completed = progression->GetFarthestCompletedLevelHumanNumber();
    for (const FeatureInstance& stretch : Manager().GetActivatedFeatures(*this)) {
        const auto settings = GetMetaData(stretch->GetFeatureData());
        if (settings && settings->LevelDatabaseContext == "main" && settings->LevelRange.ToHumanNumber <= completed &&
            Manager().IsOn(*this, stretch))
            return stretch;
    }
    return nullptr;
}

int HardLevels::SecondsLeft(const FeatureInstance& stretch) const {
    return std::max(0, Manager().GetStabilizedTimeLeftToFeatureDurationEnd(stretch));
}

void HardLevels::RefreshFeatures() {
    const int farthest = progression->GetFarthestUnlockedLevelHumanNumber(),
              completed = progression->GetFarthestCompletedLevelHumanNumber();
    bool hasChanged = false;
    for (const FeatureData& planned : Manager().GetAvailableFeatures(*this)) {
        const auto settings = GetMetaData(planned);
        if (!settings || settings->LevelRange.ToHumanNumber <= completed) continue;
        if (Manager().CanActivateFeature(*this, planned) && Manager().ActivateFeature(*this, planned))
            hasChanged = true;
    }
    for (const FeatureInstance& stretch : Manager().GetActivatedFeatures(*this)) {
        const auto settings = GetMetaData(stretch->GetFeatureData());
        const bool isReached =
            settings && settings->LevelDatabaseContext == "main" && settings->LevelRange.FromHumanNumber <= farthest;
        if (!settings || !IsExpired(stretch) || isReached) continue;
        Manager().DeactivateFeature(*this, stretch);
        hasChanged = true;
    }
    if (hasChanged) OnHardLevelsChanged.Raise();
}

void HardLevels::MarkAsShown(const std::string& id) {
    const FeatureInstance stretch = Manager().GetActivatedFeature(*this, id);
    if (!stretch || IsExpired(stretch)) return;  // its time would begin anew
    stretch->GetCustomInstanceData<HardLevelsInstanceCustomData>().ShowedStartedPopup = true;
    stretch->Activation.ActivationServerTimeStamp = Manager().ServerTime();
    Manager().Save();
}

void HardLevels::End(const std::string& id) {
    const FeatureInstance stretch = Manager().GetActivatedFeature(*this, id);
    if (!stretch) return;
    Manager().DeactivateFeature(*this, stretch);
    OnHardLevelsChanged.Raise();
}

// ---- Its settings

bool HardLevels::IsSound(const FeatureData& planned) const {
    const auto& [from, to] = GetMetaData(planned)->LevelRange;
    return from <= to;
}

std::optional<Json> HardLevels::UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) {
    if (toVersion != fromVersion + 1) return std::nullopt;
    if (fromVersion == 0) return metaData;
    if (fromVersion == 1) {
        const Json::List* const ranges = metaData["levelRanges"].AsList();
        if (!ranges || ranges->empty()) return metaData["LevelRange"].IsNull() ? std::nullopt : std::optional(metaData);
        const Json& first = ranges->front();
        return JsonTable{{"LevelDatabaseContext", metaData["levelDatabaseContext"]},
                         {"ShowInfoViews", metaData["showInfoViews"]},
                         {"LevelRange", JsonTable{{"IndexFrom", first["indexFrom"]}, {"IndexTo", first["indexTo"]}}}};
    }
    if (fromVersion != 2) return std::nullopt;
    const auto numberOf = [this, &range = metaData["LevelRange"]](const char* key) {
        const std::int64_t index = range[key].AsInteger().value_or(-1);
        const auto database = progression->GetDatabase();
        return database && index >= 0 && index < database->NumberOfAvailableLevels()
                   ? progression->GetHumanNumberFromLevelIndex(static_cast<int>(index))
                   : -1;
    };
    return JsonTable{
        {"LevelDatabaseContext", metaData["LevelDatabaseContext"]},
        {"ShowInfoViews", metaData["ShowInfoViews"]},
        {"LevelRange", JsonTable{{"FromHumanNumber", numberOf("IndexFrom")}, {"ToHumanNumber", numberOf("IndexTo")}}}};
}

HardLevelsSystem HardLevelsSystemBuilder::Build() {
    const auto& [progression, features, popups, configuration, difficulties, maps] = needed;
    const auto hardLevels = std::make_shared<HardLevels>(features, progression);
    features->RegisterFeatureHandler(hardLevels);
    for (const auto& popup : MakeHardLevelsPopups(hardLevels, progression, configuration))
        popups->RegisterPopupObject(popup);
    maps->mapPlugins.push_back(std::make_shared<HardLevelsMapPlugin>(*hardLevels));
    difficulties->Register(std::make_shared<HardLevelsLevelDifficultyModifier>(hardLevels));
    return {hardLevels};
}
template BuilderInfo BuilderOf<HardLevelsSystemBuilder>();
