#include "presentation/ViewAnalytics.h"

#include <cmath>

#include "platform/ActivityManager.h"
#include "ui/UIButton.h"

namespace {

template <class... Types>
std::string TextOf(const std::any& parameter) {
    std::string text;
    const auto tryType = [&]<class T>(const T* value) {
        if (value) text = fmt::format("{}", *value);
    };
    (tryType(std::any_cast<Types>(&parameter)), ...);
    return text;
}

// Describes the view's parameters. Those without a text are only counted by commas.
std::string DescribeParameters(const UIView& view) {
    std::string text;
    for (const ViewParameter& parameter : view.Parameters()) {
        if (&parameter != &view.Parameters().front()) text += ',';
        text += parameter.name;
        if (const auto* flag = std::any_cast<bool>(&parameter.value))
            text += *flag ? "True" : "False";
        else
            text += TextOf<std::string, int, unsigned, std::int64_t, std::uint64_t, float, double>(parameter.value);
    }
    return text;
}

}  // namespace

ViewReporterRepository::ViewReporterRepository(UIViewManager& viewManager, std::shared_ptr<IAnalytics> analytics,
                                               std::function<double()> clock)
    : analytics(std::move(analytics)), clock(std::move(clock)) {
    appearing = viewManager.viewWillAppear.Subscribe([this](UIView& view) { Shown(view); });
    disappearing = viewManager.viewWillDisappear.Subscribe([this](UIView& view) { Closed(view); });
    focus = ActivityManager::onWindowFocusChangedEvent.Subscribe([this](bool isFocused) { FocusChanged(isFocused); });
}

void ViewReporterRepository::Shown(UIView& view) {
    if (view.disableViewAnalytics) return;
    ViewShownEvent event;
    event.viewName = view.Owner().Name();
    event.viewParams = DescribeParameters(view);
    analytics->LogEvent(event);
    shownAt[&view] = AttentiveSeconds();
}

void ViewReporterRepository::Closed(UIView& view) {
    const auto shown = shownAt.extract(&view);
    if (!shown || view.disableViewAnalytics) return;
    ViewClosedEvent event;
    event.viewName = view.Owner().Name();
    event.viewButton = UIButton::LastActivatedMethod().empty() ? "Close" : UIButton::LastActivatedMethod();
    event.viewParams = DescribeParameters(view);
    event.secondsOpen = static_cast<int>(std::nearbyint(AttentiveSeconds() - shown.mapped()));
    analytics->LogEvent(event);
}

// Some systems report the loss of the focus twice, or only its return.
void ViewReporterRepository::FocusChanged(bool isFocused) {
    if (!isFocused && !focusLostAt) focusLostAt = clock();
    if (!isFocused || !focusLostAt) return;
    secondsInBackground += clock() - *focusLostAt;
    focusLostAt.reset();
}

double ViewReporterRepository::AttentiveSeconds() const { return focusLostAt.value_or(clock()) - secondsInBackground; }
