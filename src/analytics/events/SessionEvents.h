// What the pipeline itself reports at the start of each session.
#pragma once

#include <string>

#include "analytics/AnalyticsEvent.h"

// Reports the end of the session before this one.
struct GameEndedEvent {
    // The event has no parameters of its own, so its schema hash rests on the name and the fixed
    // columns.
    static void Describe(auto& type) { type.With(AnalyticsEvent{"gameEnded"}); }
};

// Carries the id of the session that crashed, since the event itself is reported from a later one.
struct GameCrashedLastSessionEvent {
    std::string crashedSessionId;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"gameCrashedLastSession"})
            .Parameter("CrashedSessionId", &GameCrashedLastSessionEvent::crashedSessionId);
    }
};

struct NewPlayerEvent {
    std::string store;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"newPlayer"}).Parameter("Store", &NewPlayerEvent::store);
    }
};

// Carries the earlier id as a parameter, apart from the userId column that the schema gives each
// event.
struct UserIdChangedEvent {
    std::string lastUserId;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"userIdChanged"}).Parameter("LastUserId", &UserIdChangedEvent::lastUserId);
    }
};

struct GameStartedEvent {
    std::string packageName;
    // Neither flag has a default, so whoever creates the event must set both.
    bool isFirstSession, coldBooted;
    std::string store;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"gameStarted"}).Parameter("PackageName", &GameStartedEvent::packageName);
        type.Parameter("IsFirstSession", &GameStartedEvent::isFirstSession)
            .Parameter("ColdBooted", &GameStartedEvent::coldBooted);
        type.Parameter("Store", &GameStartedEvent::store);
    }
};

// Tells about another event, whose name, parameter and type are sent as plain text. Sorted by
// name, MissingEventName gets s_param1, MissingEventType s_param2 and MissingParamName s_param3.
struct RequiredParamMissing {
    std::string missingEventName, missingParamName, missingEventType;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"requiredParamMissing"})
            .Parameter("MissingEventName", &RequiredParamMissing::missingEventName);
        type.Parameter("MissingParamName", &RequiredParamMissing::missingParamName)
            .Parameter("MissingEventType", &RequiredParamMissing::missingEventType);
    }
};
