#include "liveops/eventmaps/slides/SlidesAndLaddersReports.h"

#include <algorithm>

#include "analytics/BasicEvent.h"

namespace {

struct SlidesAndLaddersWheelSpunEvent final : BasicEvent {
    int levelNumber = 0;
    std::string wheelResult;
    int movedUp = 0;
    bool chestReached = false;
    int chestRank = 0, spinCount = 0;
    bool ladderReached = false, slideReached = false;
    int finalChestCoinsAmount = 0;
    std::optional<std::string> finalChestReward;  // when it was reached

    static void Describe(auto& type) {
        using Event = SlidesAndLaddersWheelSpunEvent;
        type.template Extends<BasicEvent>()
            .With(AnalyticsEvent{"snlWheelSpun"})
            .Parameter("LevelNumber", &Event::levelNumber)
            .Parameter("WheelResult", &Event::wheelResult)
            .Parameter("MovedUp", &Event::movedUp)
            .Parameter("ChestReached", &Event::chestReached)
            .Parameter("ChestRank", &Event::chestRank);
        type.Parameter("SpinCount", &Event::spinCount)
            .Parameter("LadderReached", &Event::ladderReached)
            .Parameter("SlideReached", &Event::slideReached)
            .Parameter("FinalChestCoinsAmount", &Event::finalChestCoinsAmount)
            .Parameter("FinalChestReward", &Event::finalChestReward);
    }
};

struct SlidesAndLaddersPlayedEvent final : BasicEvent {
    int levelNumber = 0;
    bool ladderUsed = false, slideUsed = false;
    int movedUp = 0, movedDown = 0, chestRank = 0, rewardAmount = 0;
    std::optional<std::string> rewardType;

    static void Describe(auto& type) {
        using Event = SlidesAndLaddersPlayedEvent;
        type.template Extends<BasicEvent>()
            .With(AnalyticsEvent{"snlPlayed"})
            .Parameter("LevelNumber", &Event::levelNumber)
            .Parameter("LadderUsed", &Event::ladderUsed)
            .Parameter("SlideUsed", &Event::slideUsed)
            .Parameter("MovedUp", &Event::movedUp);
        type.Parameter("MovedDown", &Event::movedDown)
            .Parameter("ChestRank", &Event::chestRank)
            .Parameter("RewardAmount", &Event::rewardAmount)
            .Parameter("RewardType", &Event::rewardType);
    }
};

}  // namespace

void SlidesAndLaddersReports::Spun(IAnalytics& analytics, const SlidesAndLaddersHandler& event, const WheelSlot& slot,
                                   int from, int to, int spinCount) {
    SlidesAndLaddersWheelSpunEvent report;
    report.levelNumber = to;
    report.wheelResult = slot.IsReward() ? std::string(slot.item.Text()) : std::to_string(slot.stepsToAdd);
    report.movedUp = to - from;
    report.chestReached = event.HasChest(to);
    report.chestRank = report.chestReached ? event.ChestRank(to) : 0;
    report.spinCount = spinCount;
    report.ladderReached = event.IsLadder(to);
    report.slideReached = event.IsSlide(to);
    std::string items;
    for (const ItemAmount& reward : event.Rewards()) {
        items += (items.empty() ? "" : ",") + std::string(reward.ItemId.Text());
        if (reward.ItemId == InventoryItem::Coin) report.finalChestCoinsAmount = reward.Amount;
    }
    if (event.IsChest(to) && !items.empty()) report.finalChestReward = items;
    analytics.LogEvent(std::move(report));
}

void SlidesAndLaddersReports::Played(IAnalytics& analytics, const SlidesAndLaddersHandler::LevelResult& result,
                                     int chestRank, const std::string& sessionId) {
    if (sessionId.empty()) return;  // the session in which the level was played isn't known any more
    SlidesAndLaddersPlayedEvent report;
    report.levelSessionId = sessionId;
    report.levelNumber = result.level;
    report.movedUp = std::max(result.reached - result.level, 0);
    report.movedDown = std::max(result.level - result.reached, 0);
    report.ladderUsed = report.movedUp > 0;
    report.slideUsed = report.movedDown > 0;
    report.chestRank = chestRank;
    if (!result.chest.empty()) {
        report.rewardAmount = result.chest.front().Amount;
        report.rewardType = std::string(result.chest.front().ItemId.Text());
    }
    analytics.LogEvent(std::move(report));
}
