#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "analytics/Analytics.h"
#include "analytics/BasicEvent.h"
#include "engine/app/Time.h"
#include "ui/UIViewManager.h"

struct ViewShownEvent : BasicEvent {
    std::string viewName;
    std::optional<std::string> viewParams;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"viewShown"});
        type.Parameter("ViewName", &ViewShownEvent::viewName).Parameter("ViewParams", &ViewShownEvent::viewParams);
    }
};
struct ViewClosedEvent : BasicEvent {
    std::string viewName, viewButton;
    std::optional<std::string> viewParams;
    std::optional<int> secondsOpen;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"viewClosed"});
        type.Parameter("ViewName", &ViewClosedEvent::viewName).Parameter("ViewButton", &ViewClosedEvent::viewButton);
        type.Parameter("ViewParams", &ViewClosedEvent::viewParams)
            .Parameter("SecondsOpen", &ViewClosedEvent::secondsOpen);
    }
};

// Reports each view that is shown, and with which button and after how long it was left. Time without the player's
// attention doesn't count. A view that shows personal data says disableViewAnalytics.
class ViewReporterRepository {
public:
    ViewReporterRepository(UIViewManager& viewManager, std::shared_ptr<IAnalytics> analytics,
                           std::function<double()> clock = &Time::RealTime);

private:
    void Shown(UIView& view);
    void Closed(UIView& view);
    void FocusChanged(bool isFocused);
    double AttentiveSeconds() const;  // since the start

    std::shared_ptr<IAnalytics> analytics;
    std::function<double()> clock;
    std::map<const UIView*, double> shownAt;  // in attentive seconds
    double secondsInBackground = 0;
    std::optional<double> focusLostAt;
    Subscription appearing, disappearing, focus;
};
