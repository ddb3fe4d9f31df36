#pragma once

#include "analytics/BasicEvent.h"

// What a player has answered when he was asked for his age.
struct AgeDialogEvent : BasicEvent {
    int birthYear = 0;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"ageDialog"});
        type.Parameter("BirthYear", &AgeDialogEvent::birthYear);
    }
};
