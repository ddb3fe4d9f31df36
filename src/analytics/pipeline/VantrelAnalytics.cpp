#include "analytics/VantrelAnalytics.h"

#include <charconv>

#include "analytics/VantrelAnalyticsSystemBuilder.h"
#include "analytics/events/ClientDeviceEvent.h"
#include "analytics/events/SessionEvents.h"
#include "analytics/pipeline/EventCountLogger.h"
#include "analytics/pipeline/EventsUploader.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "platform/ActivityManager.h"
#include "runtime/Codecs.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr std::string_view lastUserKey = "VantrelAnalyticsLastUserId",
                           firstSessionKey = "VantrelAnalyticsIsFirstSession",
                           lastActiveKey = "VantrelAnalyticsLastActiveTimestamp",
                           lastSessionKey = "VantrelAnalyticsLastSessionId";

double ReadLastActive() {
    const std::string text = VantrelPlayerPrefs::GetString(lastActiveKey, "0");
    double seconds = 0;
    std::from_chars(text.data(), text.data() + text.size(), seconds);
    return seconds;
}

// A parameter as it is recorded: null when it has no value.
Json ValueOf(const EventDefinition& definition, const EventDefinition::Parameter& parameter, void* event) {
    const void* value = parameter.member->In(definition.type->Cast(event, *parameter.owner));
    const ValueType* type = parameter.member->type;
    if (type->kind == ValueType::Kind::Optional) {
        value = static_cast<const OptionalType*>(type)->Get(value);
        type = &static_cast<const OptionalType*>(type)->Element();
    }
    if (!value) return {};
    if (type == &ValueTypeOf<DateTime>()) return static_cast<const DateTime*>(value)->ToUnixSeconds();
    return JsonSerializer::ToJson(*type, value);
}

using Uploaders = std::vector<std::shared_ptr<EventsUploader>>;

Routine UploadAll(Uploaders uploaders) {
    std::vector<Routine> passes;
    for (const auto& uploader : uploaders) passes.push_back(uploader->UploadEvents());
    co_yield FiberHelper::RunParallel(std::move(passes));
}

// The routine stores the event in its first step, so that events are sent in the order in which they were logged.
Routine StoreAndUpload(Json record, Uploaders storing, Uploaders all) {
    for (const auto& uploader : storing) co_yield uploader->DoStoreEvent(record);
    co_yield NextFrame{};
    co_yield UploadAll(std::move(all));
}

}  // namespace

void AnalyticsMemory::Log(const TypeInfo& type, void* event, Moment) {
    const EventDefinition& definition = EventDefinition::Of(type);
    JsonTable parameters;
    for (const auto& parameter : definition.parameters) {
        if (Json value = ValueOf(definition, parameter, event); !value.IsNull())
            parameters[parameter.member->name] = std::move(value);
    }
    events.push_back({std::string(definition.name), std::move(parameters)});
}

VantrelAnalytics::VantrelAnalytics(const std::filesystem::path& folder, std::shared_ptr<ISystemInfo> givenSystemInfo,
                                   std::shared_ptr<ICrashReporter> crashReporter,
                                   std::shared_ptr<IVantrelDateTime> givenClock,
                                   ConfigGetter<VantrelAnalyticsConfiguration> configuration,
                                   std::shared_ptr<IInstallId> installId, const AnalyticsAccess& access)
    : systemInfo(std::move(givenSystemInfo)),
      crashReporter(std::move(crashReporter)),
      clock(std::move(givenClock)),
      configuration(std::move(configuration)) {
    const auto makeEnvironment = [&](const std::string& name, const std::vector<std::string>& hosts) {
        const CollectorLoadBalancer events(hosts, "/collect/v4/", access, systemInfo, installId),
            counts(hosts, "/count/v2/", access, systemInfo, installId);
        return Environment{std::make_shared<EventsUploader>(folder / name / "PersistedEvents", events),
                           std::make_shared<EventCountLogger>(name, counts, systemInfo, clock)};
    };
    production = makeEnvironment("production", access.productionHosts);
    staging = makeEnvironment("staging", access.stagingHosts);
    TakeOverOlderEvents("production", *production.events);
    TakeOverOlderEvents("staging", *staging.events);
    StartSession(true);
}

// Earlier versions kept all events of an environment in one preference, and before that under names without it.
void VantrelAnalytics::TakeOverOlderEvents(std::string_view environmentName, EventsUploader& events) {
    const bool isStaging = environmentName == "staging";
    for (const std::string& name : {std::string(isStaging ? "VantrelAnalyticsEventsStaging" : "VantrelAnalyticsEvents"),
                                    "VantrelAnalyticsEvents_" + std::string(environmentName)}) {
        if (!VantrelPlayerPrefs::HasKey(name)) continue;
        const Json older = Json::Parse(VantrelPlayerPrefs::GetSignedString(name));
        for (const Json& record : older.AsList() ? *older.AsList() : Json::List()) {
            if (record.AsTable()) events.Store().AddEvent(record);
        }
        VantrelPlayerPrefs::DeleteKey(name);
    }
}

double VantrelAnalytics::Now() const { return clock->UtcNow().ToUnixSeconds(); }

bool VantrelAnalytics::IsInStagingSample() const {
    const int modulo = configuration.Get()->sendToStagingModulo;
    return modulo > 0 && Codecs::SpreadingNumber(systemInfo->GetDeviceId()) % modulo == 0;
}

void VantrelAnalytics::Pause() { VantrelPlayerPrefs::SetString(lastActiveKey, fmt::format("{}", Now())); }

void VantrelAnalytics::Resume() {
    for (const Environment& environment : {production, staging}) {
        environment.events->ResetCollector();
        environment.counts->ResetCollector();
    }
    StartSession(false);
}

void VantrelAnalytics::StartSession(bool isColdBoot) {
    const double lastActive = ReadLastActive();
    const std::string lastSession = VantrelPlayerPrefs::GetString(lastSessionKey);
    sessionId = MakeGuid();
    if (lastActive > 0) LogOf(GameEndedEvent{}, {lastActive, lastSession});
    if (crashReporter->DidCrashInLastSession()) LogEvent(GameCrashedLastSessionEvent{lastSession});

    const std::string userId = systemInfo->GetDeviceId(), lastUserId = VantrelPlayerPrefs::GetString(lastUserKey);
    const bool isFirstSession = VantrelPlayerPrefs::GetBool(firstSessionKey, true) || lastUserId != userId;
    if (isFirstSession) LogFirstSession(lastUserId);
    VantrelPlayerPrefs::SetString(lastUserKey, userId);

    LogEvent(GameStartedEvent{systemInfo->GetPackageName(), isFirstSession, isColdBoot, systemInfo->GetStore()});
    LogEvent(ClientDeviceEvent(*systemInfo));
    VantrelPlayerPrefs::SetString(lastSessionKey, sessionId);
}

void VantrelAnalytics::LogFirstSession(const std::string& lastUserId) {
    LogEvent(NewPlayerEvent{systemInfo->GetStore()});
    if (!lastUserId.empty() && lastUserId != systemInfo->GetDeviceId()) LogEvent(UserIdChangedEvent{lastUserId});
    VantrelPlayerPrefs::SetBool(firstSessionKey, false);
}

void VantrelAnalytics::Log(const TypeInfo& type, void* event, Moment moment) {
    for (const Decorator& decorator : decorators) {
        if (void* base = type.Cast(event, *decorator.type)) decorator.decorate(base);
    }
    Pause();  // the last moment of activity
    const EventDefinition& definition = EventDefinition::Of(type);
    const bool isSampled = IsInStagingSample();
    if (!moment.timestamp) moment.timestamp = Now();
    production.counts->LogEvent(definition.schemaHash, definition.name, *moment.timestamp);
    if (isSampled) staging.counts->LogEvent(definition.schemaHash, definition.name, *moment.timestamp);
    const Json record = MakeRecord(definition, event, moment);
    Uploaders storing{production.events};
    if (isSampled) storing.push_back(staging.events);
    FiberCtrl::Pool().Run(StoreAndUpload(record, std::move(storing), {production.events, staging.events}), true);
    eventLogged.Raise(definition, record);
}

Json VantrelAnalytics::MakeRecord(const EventDefinition& definition, void* event, const Moment& moment) {
    JsonTable record{{"eventName", definition.name},
                     {"eventTimestamp", *moment.timestamp},
                     {"userId", systemInfo->GetDeviceId()},
                     {"sessionId", moment.sessionId.value_or(sessionId)},
                     {"platform", Text::ToUpper(systemInfo->GetDeviceType())},
                     {"versionName", systemInfo->GetVersionName()},
                     {"versionCode", systemInfo->Facts().versionCode},
                     {"eventSchemaHash", definition.schemaHash}};
    for (const auto& parameter : definition.parameters) {
        Json value = ValueOf(definition, parameter, event);
        if (!value.IsNull()) {
            record[parameter.column] = std::move(value);
        } else if (parameter.member->options == requiredParameter) {
            LogEvent(RequiredParamMissing{std::string(definition.name), std::string(parameter.member->name),
                                          std::string(definition.type->fullName)});
        }
    }
    return record;
}

VantrelAnalyticsSystem VantrelAnalyticsSystemBuilder::Build() {
    const auto& [systemInfo, configuration, crashReporter, constants, installId] = needed;
    const auto analytics = std::make_shared<VantrelAnalytics>(
        systemInfo->Facts().dataFolder / "VantrelAnalytics", systemInfo, crashReporter,
        std::make_shared<VantrelDateTime>(), configuration->GetConfiguration<VantrelAnalyticsConfiguration>(),
        installId, AnalyticsAccess::Of(*constants));
    analytics->Follow(ActivityManager::onResumeEvent, ActivityManager::onPauseEvent);
    return {analytics};
}
template BuilderInfo BuilderOf<VantrelAnalyticsSystemBuilder>();
