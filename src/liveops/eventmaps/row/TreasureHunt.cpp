#include "liveops/eventmaps/TreasureHunt.h"

#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "liveops/eventmaps/TreasureHuntSystemBuilder.h"
#include "platform/L.h"

// ---- Levels and map

namespace {

class TreasureHuntPlayFlow final : public EventPlayFlow {
public:
    TreasureHuntPlayFlow(std::shared_ptr<TreasureHuntManager> hunt, const LevelProxy& level)
        : EventPlayFlow(level), hunt(std::move(hunt)) {}
    bool AllowRetries() const override { return hunt->CanBeWon(); }

private:
    void Ended(Outcome outcome, const ILevelAttempt& attempt) override {
        if (outcome == Outcome::Won) hunt->LevelCompleted(attempt.Level());
    }
    Routine AfterLevels(std::shared_ptr<ILevelAttempt> last) override {
        if (last) nextDotIndexToOpen = hunt->GetNextLevel().Index();
        return {};
    }

    std::shared_ptr<TreasureHuntManager> hunt;
};

}  // namespace

// Reports use the names of flows, so each event has a class of its own.
class TreasureHuntMapFlow final : public LevelRowMapFlow {
public:
    TreasureHuntMapFlow(std::shared_ptr<TreasureHuntManager> hunt, std::shared_ptr<MapFacade> maps)
        : LevelRowMapFlow(hunt, std::move(maps)), hunt(std::move(hunt)) {}

private:
    std::shared_ptr<IFlow> CreatePlayFlow(const LevelProxy& level) override {
        return std::make_shared<TreasureHuntPlayFlow>(hunt, level);
    }

    std::shared_ptr<TreasureHuntManager> hunt;
};

std::shared_ptr<IFlow> TreasureHuntManager::CreateMapFlow() {
    return std::make_shared<TreasureHuntMapFlow>(std::static_pointer_cast<TreasureHuntManager>(shared_from_this()),
                                                 services.maps);
}

// ---- The hunt

int TreasureHuntManager::FarthestCompletedLevel() const {
    const auto* record = GetFeatureInstanceCustomData();
    return record ? record->farthestCompletedLevel : -1;
}

// The player may have come farther on another device, so the larger number stays.
void TreasureHuntManager::LevelCompleted(const LevelProxy& level) {
    auto* record = GetFeatureInstanceCustomData();
    if (!record) return;
    record->farthestCompletedLevel = std::max(record->farthestCompletedLevel, level.Index());
    Manager().Save();
}

// The settings of the first two versions are of no use any more, and are replaced by the defaults.
std::optional<Json> TreasureHuntManager::UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) {
    if (fromVersion == 0 && toVersion == 1) return metaData;
    if (fromVersion == 1 && toVersion == 2) return JsonTable{{"levelSetOverrideIndex", 0}};
    return std::nullopt;
}

std::string TreasureHuntManager::GetNotificationText(TimeSpan left, const FeatureInstance&) const {
    return Text::Fill(L::Get("There is only {0} hours left of the Treasure Hunt!"),
                      {fmt::format("{}", left.TotalHours())});
}

TreasureHuntSystem TreasureHuntSystemBuilder::Build() {
    const auto& [features, configuration, inventory, popups, maps, sideButtons] = needed;
    const auto hunt =
        std::make_shared<TreasureHuntManager>(MapFeatureServices{features, configuration, inventory, maps});
    RegisterMapFeature(hunt, *features, *popups, *sideButtons);
    return {hunt};
}
template BuilderInfo BuilderOf<TreasureHuntSystemBuilder>();
