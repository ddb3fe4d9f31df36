#pragma once

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "content/UrlCaching.h"
#include "liveops/features/IPrerequisites.h"

// Fetches what is missing after boot, on each return to the game and whenever it speaks with the backend.
struct PrerequisiteClientSystem {};
struct PrerequisiteClientSystemBuilder final
    : SystemBuilder<PrerequisiteClientSystem, IPrerequisites, IApplicationLifeCycleEvents, ICloudSynchronizer,
                    IUrlCacherFactory> {
    PrerequisiteClientSystem Build();
};
