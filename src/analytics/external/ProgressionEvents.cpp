/*
 * Reports completed levels and chapters to external analytics. Build subscribes one handler to
 * levelCompleted and one to chapterCompleted; when a number arrives, the handler reads the
 * configuration and the time since the first install and hands both to Track, which decides how
 * many events go out. The client builder makes one shared object and returns it twice.
 */
#include "analytics/ProgressionEvents.h"

#include <algorithm>

#include "analytics/ExternalAnalyticsProgressionEventsClientSystemBuilder.h"
#include "analytics/ExternalAnalyticsProgressionEventsSystemBuilder.h"
#include "boot/BuilderOf.h"

namespace {

constexpr int firstDay = 24 * 60 * 60;  // seconds

bool Contains(const std::vector<int>& numbers, int number) {
    return std::ranges::find(numbers, number) != numbers.end();
}

void Track(IExternalAnalytics& analytics, std::string_view what, int number, const TrackedValues& tracked,
           int secondsSinceInstall) {
    // With 5 in both lists, level 5 after 3600 seconds gives level_completed with the number 5,
    // then level_completed_5 and level_completed_24h_5. A number in neither list gives only the
    // first.
    analytics.Track(fmt::format("{}_completed", what), number);
    if (Contains(tracked.values, number)) analytics.Track(fmt::format("{}_completed_{}", what, number));
    // A time of exactly 86400 seconds is already too late.
    if (secondsSinceInstall < firstDay && Contains(tracked.inFirst24Hours, number))
        analytics.Track(fmt::format("{}_completed_24h_{}", what, number));
}

}  // namespace

ExternalAnalyticsProgressionEventsSystem ExternalAnalyticsProgressionEventsSystemBuilder::Build() {
    using Config = ExternalAnalyticsProgressionEventsConfig;
    const auto& [progression, analytics, installTime, configuration] = needed;
    const auto follow = [&](Event<int>& completed, std::string_view what, TrackedValues Config::* tracked) {
        // The handler outlives Build, so it keeps copies of what it uses. The getter is asked at
        // each completion, not once here.
        completed.SubscribeForever([=, analytics = analytics, installTime = installTime,
                                    getter = configuration->GetConfiguration<Config>()](int number) {
            const auto config = getter.Get();
            if (config->enabled)
                Track(*analytics, what, number, (*config).*tracked, installTime->GetSecondsSinceFirstInstall());
        });
    };
    follow(progression->levelCompleted, "level", &Config::trackedLevels);
    follow(progression->chapterCompleted, "chapter", &Config::trackedChapters);
    return {};
}
template BuilderInfo BuilderOf<ExternalAnalyticsProgressionEventsSystemBuilder>();

ExternalAnalyticsProgressionEventsClientSystem ExternalAnalyticsProgressionEventsClientSystemBuilder::Build() {
    const auto events = std::make_shared<ClientProgressionEvents>();
    return {events, events};
}
template BuilderInfo BuilderOf<ExternalAnalyticsProgressionEventsClientSystemBuilder>();
