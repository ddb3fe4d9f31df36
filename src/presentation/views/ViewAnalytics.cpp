#include "presentation/ViewAnalytics.h"

#include <cmath>

#include "engine/app/Time.h"
#include "platform/ActivityManager.h"
#include "ui/UIButton.h"

namespace {

// What a view was shown with, as far as it has a text; the rest is told by its place.
std::string DescribeParameters(const UIView& view) {
    std::string text;
    for (const std::any& parameter : view.Parameters()) {
        if (!text.empty() || &parameter != &view.Parameters().front()) text += ',';
        if (const auto* words = std::any_cast<std::string>(&parameter))
            text += *words;
        else if (const auto* number = std::any_cast<int>(&parameter))
            text += std::to_string(*number);
        else if (const auto* flag = std::any_cast<bool>(&parameter))
            text += *flag ? "True" : "False";
    }
    return text;
}

}  // namespace

ViewReporterRepository::ViewReporterRepository(UIViewManager& viewManager, std::shared_ptr<IAnalytics> analytics)
    : analytics(std::move(analytics)) {
    viewManager.viewWillAppear.SubscribeForever([this](UIView& view) { Shown(view); });
    viewManager.viewWillDisappear.SubscribeForever([this](UIView& view) { Closed(view); });
    focus = ActivityManager::onWindowFocusChangedEvent.Subscribe([this](bool isFocused) { FocusChanged(isFocused); });
}

void ViewReporterRepository::Shown(UIView& view) {
    if (view.disableViewAnalytics) return;
    ViewShownEvent event;
    event.viewName = view.Owner().Name();
    event.viewParams = DescribeParameters(view);
    analytics->LogEvent(event);
    reports[&view] = {Time::RealTime()};
}

void ViewReporterRepository::Closed(UIView& view) {
    const auto report = reports.find(&view);
    if (report == reports.end() || view.disableViewAnalytics) return;
    ViewClosedEvent event;
    event.viewName = view.Owner().Name();
    event.viewButton = UIButton::LastActivatedMethod().empty() ? "Close" : UIButton::LastActivatedMethod();
    event.viewParams = DescribeParameters(view);
    event.secondsOpen = static_cast<int>(
        std::nearbyint(Time::RealTime() - report->second.shownAt - report->second.secondsInBackground));
    reports.erase(report);
    analytics->LogEvent(event);
}

void ViewReporterRepository::FocusChanged(bool isFocused) {
    if (!isFocused) {
        focusLostAt = Time::RealTime();
        return;
    }
    for (auto& [view, report] : reports)
        report.secondsInBackground += Time::RealTime() - std::max(focusLostAt, report.shownAt);
}
