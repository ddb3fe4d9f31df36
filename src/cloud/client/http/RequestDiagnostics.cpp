#include "cloud/client/VantrelRequestDiagnosticsSystemBuilder.h"

#include <charconv>
#include <map>

#include "analytics/BasicEvent.h"
#include "boot/BuilderOf.h"
#include "platform/ConfigProvider.h"
#include "platform/SystemInfo.h"
#include "runtime/Codecs.h"

namespace {

struct DiagnosticsConfiguration {
    int logEventsForEveryNthDevice = 0;  // 0: none
    static void Describe(auto& type) {
        type.With(ConfigProvider{"VantrelRequestDiagnosticsConfig"})
            .Json("EnabledForEveryNthDevice", &DiagnosticsConfiguration::logEventsForEveryNthDevice);
    }
};

struct RequestExecutionEvent : BasicEvent {
    double queueTime = 0, roundTripTime = 0;  // milliseconds
    std::string endpoint;
    int responseSize = 0;  // bytes
    std::string requestId = "Unknown";
    double serverExecutionTime = -1;  // milliseconds, as the server says

    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"requestExecution"});
        type.Parameter("QueueTime", &RequestExecutionEvent::queueTime)
            .Parameter("RoundTripTime", &RequestExecutionEvent::roundTripTime)
            .Parameter("Endpoint", &RequestExecutionEvent::endpoint);
        type.Parameter("ResponseSize", &RequestExecutionEvent::responseSize)
            .Parameter("RequestId", &RequestExecutionEvent::requestId)
            .Parameter("ServerExecutionTime", &RequestExecutionEvent::serverExecutionTime);
    }
};

double ParseNumber(std::string_view text) {
    double number = -1;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : -1;
}

// Lives as long as the events that it listens to.
class RequestStatisticsReporter {
public:
    RequestStatisticsReporter(std::shared_ptr<IAnalytics> analytics,
                              ConfigGetter<DiagnosticsConfiguration> configuration,
                              std::shared_ptr<IVantrelDateTime> clock)
        : analytics(std::move(analytics)), configuration(std::move(configuration)), clock(std::move(clock)) {}

    void EnteredQueue(int id) { running[id].enteredQueue = clock->UtcNow(); }
    void Started(int id) {
        if (const auto found = running.find(id); found != running.end()) found->second.started = clock->UtcNow();
    }
    void Report(int id, const IWebRequest& exchange, bool hasTimedOut) {
        const auto found = running.extract(id);
        if (!found || !ShouldLogEvent()) return;
        const auto [enteredQueue, started] = found.mapped();
        RequestExecutionEvent event;
        event.queueTime = (started - enteredQueue).TotalSeconds() * 1000;
        event.roundTripTime = (clock->UtcNow() - started).TotalSeconds() * 1000;
        event.endpoint = exchange.Url().substr(0, exchange.Url().find('?'));
        event.responseSize = static_cast<int>(exchange.ReceivedBytes());
        if (!hasTimedOut) {
            event.requestId = exchange.Header("requestId").value_or("Unknown");
            event.serverExecutionTime = ParseNumber(exchange.Header("responseTime").value_or(""));
        }
        analytics->LogEvent(std::move(event));
    }
    // Requests that were under way when the player left the game have waited for him and not for a server, so they
    // aren't measured.
    void Forget() { running.clear(); }

private:
    struct Statistics {
        DateTime enteredQueue, started;
    };
    bool ShouldLogEvent() const {
        const int nth = configuration.Get()->logEventsForEveryNthDevice;
        return nth >= 1 && Codecs::SpreadingNumber(SystemInfoHelper::DeviceID()) % nth == 0;
    }

    std::shared_ptr<IAnalytics> analytics;
    ConfigGetter<DiagnosticsConfiguration> configuration;
    std::shared_ptr<IVantrelDateTime> clock;
    std::map<int, Statistics> running;
};

}  // namespace

VantrelRequestDiagnosticsSystem VantrelRequestDiagnosticsSystemBuilder::Build(std::shared_ptr<IVantrelDateTime> clock) {
    const auto& [events, analytics, configuration, lifeCycle] = needed;
    const auto reporter = std::make_shared<RequestStatisticsReporter>(
        analytics, configuration->GetConfiguration<DiagnosticsConfiguration>(), std::move(clock));
    events->requestEnteredQueue.SubscribeForever([reporter](int id) { reporter->EnteredQueue(id); });
    events->requestStarted.SubscribeForever([reporter](int id) { reporter->Started(id); });
    events->requestCompleted.SubscribeForever(
        [reporter](int id, const IWebRequest& exchange) { reporter->Report(id, exchange, false); });
    events->requestTimedOut.SubscribeForever(
        [reporter](int id, const IWebRequest& exchange) { reporter->Report(id, exchange, true); });
    lifeCycle->applicationWillEnterForeground.SubscribeForever([reporter] { reporter->Forget(); });
    return {};
}
template BuilderInfo BuilderOf<VantrelRequestDiagnosticsSystemBuilder>();
