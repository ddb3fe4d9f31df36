#include "liveops/seasonpass/SeasonPassActivation.h"

#include <algorithm>
#include <set>

#include "base/Lists.h"
#include "inventory/IInventoryManager.h"
#include "platform/L.h"

// ---- As a live event

int SeasonPassFeatureHandler::GetPoints(const ActivatedFeatureInstanceData& season) const {
    int points = std::max(season.GetCustomInstanceData<SeasonPassInstanceCustomData>().AccumulatedPoints, 0);
    for (const auto& [payment, ticket] : GetFeatureTypeCustomData()->Tickets) {
        if (ticket.OpenedSeason == season.Id()) points = AddWithLimit(points, std::max(ticket.Points, 0));
    }
    return points;
}

// What the player has reached may still wait for him.
bool SeasonPassFeatureHandler::CanChangeTo(const FeatureData& planned,
                                           const ActivatedFeatureInstanceData& running) const {
    const int points = GetPoints(running);
    return GetMetaData(planned)->PositionReached(points) >=
           GetMetaData(running.GetFeatureData())->PositionReached(points);
}

// The season may have begun before: by a wrong clock, or under another id. Then it goes on with its pass, its stage and
// the rewards that are left.
SeasonPassInstanceCustomData SeasonPassFeatureHandler::NewFeatureInstanceCustomData(const FeatureData& planned) {
    using enum SeasonPassRewardsCategoryEnum;
    SeasonPassInstanceCustomData begun;
    const auto season = GetMetaData(planned);
    for (const SeasonPassRewardsConfig& stage : season->Rewards) {
        const bool hadFree = inventory->HadPresent(season->PresentId(Free, stage.Stage)),
                   hadPremium = inventory->HadPresent(season->PresentId(Premium, stage.Stage));
        if (hadFree) begun.FreeRewardsStagesCollected.push_back(stage.Stage);
        if (hadPremium) begun.PremiumRewardsStagesCollected.push_back(stage.Stage);
        if (hadFree || hadPremium) begun.AccumulatedPoints = stage.Points;
    }
    const auto hasOpenedIt = [&](const auto& one) {
        const SeasonPassTicket& ticket = one.second;
        return ticket.OpenedSeason == planned.Id ||
               (!ticket.OpenedSeason.empty() && ticket.SeasonId == season->SeasonId);
    };
    begun.SeasonPassPurchased = !begun.PremiumRewardsStagesCollected.empty() ||
                                std::ranges::any_of(GetFeatureTypeCustomData()->Tickets, hasOpenedIt);
    return begun;
}

void SeasonPassFeatureHandler::LeavePaid() {
    if (auto* type = GetFeatureTypeCustomData()) {
        type->Tickets.clear();
        for (auto& [season, unclaimed] : type->UnclaimedRewardsPerSeason) unclaimed.UnclaimedPremiumRewards.clear();
    }
    auto* season = GetFeatureInstanceCustomData();
    if (!season) return;
    season->SeasonPassPurchased = false;
    // If the next player buys the pass too, he gets its rewards from the first stage on.
    const auto collected = std::exchange(season->PremiumRewardsStagesCollected, {});
    const auto planned = GetFeatureInstanceMetaData();
    if (!planned) return;
    for (const int stage : collected)
        inventory->ForgetPresent(planned->PresentId(SeasonPassRewardsCategoryEnum::Premium, stage));
}

void SeasonPassFeatureHandler::KeepPaid(const FeatureTypeData& older, const FeatureTypeData& former) {
    auto& tickets = older.GetFeatureTypeCustomData<SeasonPassTypeCustomData>().Tickets;
    for (auto [payment, ticket] : former.GetFeatureTypeCustomData<SeasonPassTypeCustomData>().Tickets) {
        const bool isRunning =
            Contains(former.ActivatedFeatureInstanceDatas, ticket.OpenedSeason, &ActivatedFeatureInstanceData::Id);
        if (isRunning) ticket.OpenedSeason.clear();  // it opens the season once more
        tickets.try_emplace(payment, ticket);
    }
}

namespace {

std::vector<int> Union(std::vector<int> ours, const std::vector<int>& theirs) {
    for (const int stage : theirs) {
        if (!Contains(ours, stage)) ours.push_back(stage);
    }
    return ours;
}

}  // namespace

void SeasonPassFeatureHandler::MergeFeatureInstanceStates(SeasonPassInstanceCustomData& merged,
                                                          const SeasonPassInstanceCustomData& current,
                                                          const SeasonPassInstanceCustomData& cloud) {
    merged.SeasonPassPurchased = current.SeasonPassPurchased || cloud.SeasonPassPurchased;
    merged.AccumulatedPoints = std::max(current.AccumulatedPoints, cloud.AccumulatedPoints);
    merged.FreeRewardsStagesCollected = Union(current.FreeRewardsStagesCollected, cloud.FreeRewardsStagesCollected);
    merged.PremiumRewardsStagesCollected =
        Union(current.PremiumRewardsStagesCollected, cloud.PremiumRewardsStagesCollected);
    merged.AboutToEndViewShownTimestamp =
        std::max(current.AboutToEndViewShownTimestamp, cloud.AboutToEndViewShownTimestamp);
    merged.NumberOfTimesAboutToEndReminderShown =
        std::max(current.NumberOfTimesAboutToEndReminderShown, cloud.NumberOfTimesAboutToEndReminderShown);
    merged.HighestStageReminderShownFor =
        std::max(current.HighestStageReminderShownFor, cloud.HighestStageReminderShownFor);
    merged.MainViewShownForCurrentFeatureInstance =
        current.MainViewShownForCurrentFeatureInstance || cloud.MainViewShownForCurrentFeatureInstance;
    merged.HasSeenIntroView = current.HasSeenIntroView || cloud.HasSeenIntroView;
}

// The unclaimed rewards of the running season aren't merged, because they are written anew after each synchronization.
void SeasonPassFeatureHandler::MergeFeatureTypeState(SeasonPassTypeCustomData& merged,
                                                     const SeasonPassTypeCustomData& current,
                                                     const SeasonPassTypeCustomData& cloud) {
    merged.UnclaimedRewardsPerSeason = current.UnclaimedRewardsPerSeason;
    merged.UnclaimedRewardsPerSeason.insert(cloud.UnclaimedRewardsPerSeason.begin(),
                                            cloud.UnclaimedRewardsPerSeason.end());
    merged.Tickets = current.Tickets;
    for (const auto& [payment, ticket] : cloud.Tickets) {
        SeasonPassTicket& ours = merged.Tickets[payment];
        if (ours.OpenedSeason.empty() || !ticket.OpenedSeason.empty()) ours = ticket;
    }
    // If the player has bought the pass on two devices that didn't know of each other, one ticket stays with this
    // season and the other one opens the next.
    std::set<std::string> opened;
    for (auto& [payment, ticket] : merged.Tickets) {
        if (!ticket.OpenedSeason.empty() && !opened.insert(ticket.OpenedSeason).second) ticket.OpenedSeason.clear();
    }
}

// ---- Whether there is one

SeasonPassActivation::SeasonPassActivation(std::shared_ptr<IFeatureManager> features,
                                           std::shared_ptr<SeasonPassFeatureHandler> handler,
                                           std::shared_ptr<IMainLevels> levels,
                                           std::shared_ptr<IConfigurationManager> configuration,
                                           std::shared_ptr<SeasonPassSpecialRewardsRegistry> specialRewards)
    : FeatureActivationBase(std::move(features), handler),
      season(std::move(handler)),
      levels(std::move(levels)),
      config(std::move(configuration)),
      specialRewards(std::move(specialRewards)) {}

bool SeasonPassActivation::AreRequirementsMet() const {
    return levels->GetHumanNumberFromLevelIndex(levels->GetFarthestUnlockedLevelIndex()) >= config.Get()->LevelRequired;
}

bool SeasonPassActivation::SeasonPassRequiresClientUpdate() const {
    const auto settings = season->GetFeatureInstanceMetaData();
    if (!settings) return false;
    const auto isUnknown = [this](const SeasonPassItemRewardData& reward) {
        if (reward.SpecialItemId.empty()) return reward.ItemId.empty();
        return !specialRewards->IsRewardPreviewItem(reward.SpecialItemId) &&
               !specialRewards->DoesSpecialRewardExists(reward.SpecialItemId);
    };
    return std::ranges::any_of(settings->Rewards, [&](const SeasonPassRewardsConfig& stage) {
        return std::ranges::any_of(stage.FreeRewards, isUnknown) ||
               std::ranges::any_of(stage.PremiumRewards, isUnknown);
    });
}

std::string SeasonPassActivation::TimeLeft(TimeFormatOptions format) const {
    const FeatureInstance instance = handler->GetActivatedFeature();
    if (!instance) return "";
    const FeatureData& planned = instance->GetFeatureData();
    if ((planned.EndUnixTime <= 0 || !planned.HasEndDate()) && planned.MaxDuration < 1) return "";
    return L::FormatSecondsAsColumnSeparated(GetSecondsLeft(), L::Get("Ended"), format);
}
