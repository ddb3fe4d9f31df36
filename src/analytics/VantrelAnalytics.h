#pragma once

#include <array>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "analytics/CrashReporter.h"
#include "analytics/InstallFacts.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"
#include "platform/SystemInfo.h"

struct VantrelAnalyticsConfiguration {
    int sendToStagingModulo = 0;  // every so manieth player also counts for trying out changes of the pipeline; 0: none
    static void Describe(auto& type) {
        type.With(ConfigProvider{"AnalyticsConfig"})
            .Json("SendToStagingModulo", &VantrelAnalyticsConfiguration::sendToStagingModulo);
    }
};

struct AnalyticsAccess;
class EventCountLogger;
class EventsUploader;

// Records the events on disk, sends them, and opens a session at each start and each return to the game.
class VantrelAnalytics final : public IAnalytics {
public:
    VantrelAnalytics(const std::filesystem::path& folder, std::shared_ptr<ISystemInfo> systemInfo,
                     std::shared_ptr<ICrashReporter> crashReporter, std::shared_ptr<IVantrelDateTime> clock,
                     ConfigGetter<VantrelAnalyticsConfiguration> configuration, std::shared_ptr<IInstallId> installId,
                     const AnalyticsAccess& access);

    const std::string& SessionId() const { return sessionId; }

    // The player has come back to the game, or leaves it.
    void Resume();
    void Pause();
    // Resumes and pauses by itself from now on, whenever these events are raised.
    void Follow(Event<>& resumed, Event<>& paused) {
        subscriptions = {resumed.Subscribe([this] { Resume(); }), paused.Subscribe([this] { Pause(); })};
    }

protected:
    void Log(const TypeInfo& type, void* event, Moment moment) override;
    void AddDecorator(const TypeInfo& type, std::function<void(void*)> decorate) override {
        decorators.push_back({&type, std::move(decorate)});
    }

private:
    struct Decorator {
        const TypeInfo* type;
        std::function<void(void*)> decorate;
    };

    // One is for the players, the other for trying out changes of the pipeline with some of them. Both have a service
    // of their own.
    struct Environment {
        std::shared_ptr<EventsUploader> events;
        std::shared_ptr<EventCountLogger> counts;
    };

    void StartSession(bool isColdBoot);
    void TakeOverOlderEvents(std::string_view environmentName, EventsUploader& events);
    template <Described E>
    void LogOf(E event, Moment moment) {
        Log(TypeOf<E>(), &event, std::move(moment));
    }
    double Now() const;
    bool IsInStagingSample() const;
    void LogFirstSession(const std::string& lastUserId);
    Json MakeRecord(const EventDefinition& definition, void* event, const Moment& moment);

    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<ICrashReporter> crashReporter;
    std::shared_ptr<IVantrelDateTime> clock;
    ConfigGetter<VantrelAnalyticsConfiguration> configuration;
    Environment production, staging;
    std::vector<Decorator> decorators;
    std::string sessionId;
    std::array<Subscription, 2> subscriptions;
};
