#pragma once

#include <memory>

#include "analytics/CrashReporter.h"
#include "analytics/CrashReporting.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "engine/app/Application.h"
#include "platform/SystemInfo.h"

struct AppCenterCrashesSystem {
    std::shared_ptr<ICrashReporter> crashReporter;
    std::shared_ptr<ICrashReporterPlugin> nativePlugin;
};
struct AppCenterCrashesSystemBuilder final
    : SystemBuilder<AppCenterCrashesSystem, IConstantsProvider, ICrashLogDecorator, ISystemInfo> {
    // Before anything else of the game is made. False when another copy of it runs with the same data.
    static bool ConstructCrashReporter(Application& application);
    AppCenterCrashesSystem Build();
};
