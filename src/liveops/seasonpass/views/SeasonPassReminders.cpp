#include "liveops/seasonpass/views/SeasonPassReminders.h"

#include <algorithm>
#include <ranges>

namespace {

// Whether the season ends soon. A day that has begun counts as a whole one. A season without an end never ends soon.
bool IsAboutToEnd(const SeasonPassActivation& activation, const SeasonPassAboutToEndReminderConfig& rules) {
    constexpr int day = 24 * 60 * 60;
    return !activation.TimeLeft().empty() &&
           activation.GetSecondsLeft() / day + 1 <= rules.DaysBeforeEndToStartShowingView;
}

bool RemindOfEnd(const SeasonPassModel& model, const SeasonPassAboutToEndReminderConfig& rules) {
    SeasonPassProgression& progression = *model.progression;
    const DateTime now = model.activation->Now();
    const DateTime before = progression.GetAboutToEndViewShownTimestamp();
    const bool isFirst = before == DateTime::FromUnixSeconds(0);
    if (progression.GetNumberOfTimesAboutToEndViewShown() >= rules.MaximumTimes ||
        progression.GetStage() < rules.MinimumStage ||
        (!isFirst && (now - before).TotalHours() < rules.MinimumHoursGapBetweenViews))
        return false;
    progression.OnAboutToEndViewShown(now);
    return true;
}

bool RemindAtStage(const SeasonPassModel& model, const SeasonPassMetadata& season) {
    const auto& targets = season.SeasonPassTargetedStagesReminderConfig.TargetStagesToShowReminder;
    const int number = model.progression->GetStage() + 1;  // targets count from 1, whatever the season calls its stages
    auto* data = model.handler->GetFeatureInstanceCustomData();
    // The last target that the player has reached.
    const auto target = std::ranges::find_if(targets | std::views::reverse, [&](int one) { return number >= one; });
    if (target == targets.rend() || data->HighestStageReminderShownFor >= *target) return false;
    data->HighestStageReminderShownFor = number;
    model.progression->Store();
    return true;
}

}  // namespace

bool RemindOfSeasonPass(const SeasonPassModel& model) {
    const auto season = model.handler->GetFeatureInstanceMetaData();
    if (!season) return false;
    const auto& end = season->SeasonPassAboutToEndReminderConfig;
    return IsAboutToEnd(*model.activation, end) ? RemindOfEnd(model, end) : RemindAtStage(model, *season);
}
