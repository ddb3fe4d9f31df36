#include "liveops/eventmaps/OneLifeChallenge.h"

#include <algorithm>
#include <tuple>

#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "liveops/eventmaps/OneLifeChallengeSystemBuilder.h"
#include "liveops/eventmaps/row/OneLifeChallengeLevelResultView.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

// ---- Levels and map

namespace {

class OneLifeChallengePlayFlow final : public EventPlayFlow {
public:
    OneLifeChallengePlayFlow(std::shared_ptr<OneLifeChallengeManager> challenge, const LevelProxy& level)
        : EventPlayFlow(level), challenge(std::move(challenge)) {}
    bool AllowRetries() const override { return false; }
    int LevelsAtStake() const override { return challenge->FarthestCompletedLevel() + 1; }

private:
    void Ended(Outcome outcome, const ILevelAttempt& attempt) override {
        if (outcome == Outcome::Won) challenge->LevelCompleted(attempt.Level());
        if (outcome == Outcome::Lost) challenge->ResetProgress();
    }
    // Asks the player to go on, unless the event has ended meanwhile, which the map tells him.
    Routine AfterLevels(std::shared_ptr<ILevelAttempt> last) override {
        if (!last || (!last->Completed() && !last->DidPlayAndFail()) || !challenge->CanBeWon()) co_return;
        co_yield UIViewManager::Instance()
            .ShowView<OneLifeChallengeLevelResultView>(OneLifeChallengeLevelResultView::Input{
                last->Level().Index(), challenge->LevelCount(), last->Completed()})
            .WaitForClose();
        nextDotIndexToOpen = challenge->GetNextLevel().Index();
    }

    std::shared_ptr<OneLifeChallengeManager> challenge;
};

}  // namespace

// Reports use the names of flows, so each event has a class of its own.
class OneLifeChallengeMapFlow final : public LevelRowMapFlow {
public:
    OneLifeChallengeMapFlow(std::shared_ptr<OneLifeChallengeManager> challenge, std::shared_ptr<MapFacade> maps)
        : LevelRowMapFlow(challenge, std::move(maps)), challenge(std::move(challenge)) {}

private:
    std::shared_ptr<IFlow> CreatePlayFlow(const LevelProxy& level) override {
        return std::make_shared<OneLifeChallengePlayFlow>(challenge, level);
    }
    void OnApplicationWillEnterForeground() override {
        if (IsMapIdle() && challenge->SecondsLeft() < 1) RunPostPlayFlowSequence();
    }

    std::shared_ptr<OneLifeChallengeManager> challenge;
};

std::shared_ptr<IFlow> OneLifeChallengeManager::CreateMapFlow() {
    return std::make_shared<OneLifeChallengeMapFlow>(
        std::static_pointer_cast<OneLifeChallengeManager>(shared_from_this()), services.maps);
}

// ---- The challenge

int OneLifeChallengeManager::FarthestCompletedLevel() const {
    const auto* record = GetFeatureInstanceCustomData();
    return record ? record->FarthestCompletedLevel : -1;
}

void OneLifeChallengeManager::SetProgress(int level) {
    auto* record = GetFeatureInstanceCustomData();
    if (!record) return;
    record->FarthestCompletedLevel = level;
    ++record->Revision;
    Manager().Save();
}

void OneLifeChallengeManager::MergeProgress(OneLifeChallengeInstanceCustomData& merged,
                                            const OneLifeChallengeInstanceCustomData& current,
                                            const OneLifeChallengeInstanceCustomData& cloud) {
    // Whoever has won all levels can't lose any more, whatever he does on a device that hasn't heard of it.
    const auto rank = [last = LevelCount() - 1](const OneLifeChallengeInstanceCustomData& record) {
        return std::tuple(last >= 0 && record.FarthestCompletedLevel >= last, record.Revision,
                          record.FarthestCompletedLevel);
    };
    merged.Revision = std::max(current.Revision, cloud.Revision);
    merged.FarthestCompletedLevel = std::max(current, cloud, [&](const auto& a, const auto& b) {
                                        return rank(a) < rank(b);
                                    }).FarthestCompletedLevel;
}

std::string OneLifeChallengeManager::GetNotificationText(TimeSpan left, const FeatureInstance&) const {
    return Text::Fill(L::Get("There are only {0} hours left of the Grimble Heist!"),
                      {fmt::format("{}", left.TotalHours())});
}

OneLifeChallengeSystem OneLifeChallengeSystemBuilder::Build() {
    const auto& [features, configuration, inventory, popups, maps, sideButtons] = needed;
    const auto challenge =
        std::make_shared<OneLifeChallengeManager>(MapFeatureServices{features, configuration, inventory, maps});
    RegisterMapFeature(challenge, *features, *popups, *sideButtons);
    return {challenge};
}
template BuilderInfo BuilderOf<OneLifeChallengeSystemBuilder>();
