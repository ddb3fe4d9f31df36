#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/UserSettings.h"
#include "liveops/features/FeatureManagerState.h"
#include "liveops/features/FeatureTypeHandler.h"

class FeatureReports;

// The features that the player has started, as they are kept with his settings, and who runs them.
class StartedFeatures {
public:
    StartedFeatures(std::shared_ptr<IUserSettings> settings, FeatureReports& reports)
        : settings(std::move(settings)), reports(reports) {}

    // Adds a handler. False when it has been added already.
    bool Add(const std::shared_ptr<IFeatureTypeHandler>& handler);
    const std::vector<std::shared_ptr<IFeatureTypeHandler>>& Handlers() const { return handlers; }
    std::shared_ptr<IFeatureTypeHandler> HandlerOf(std::string_view type) const;  // null when nobody runs it here

    FeatureManagerPersistableState& State() const { return settings->GetSettings<FeatureManagerPersistableState>(); }
    // The stored record of a type. Null, after a report, when its handler isn't registered.
    FeatureTypeData* DataOf(const IFeatureTypeHandler& handler) const;
    std::vector<FeatureInstance> Of(const IFeatureTypeHandler& handler) const;
    FeatureInstance Find(const IFeatureTypeHandler& handler, std::string_view id) const;

    // Once an instance has ended, it never starts again. Only one that was taken back, because a wrong clock had begun
    // it long before its time, comes when it is due.
    FeatureData End(const IFeatureTypeHandler& handler, const FeatureInstance& instance, std::int64_t now) const;
    bool HasEnded(std::string_view id) const { return State().IsDeactivated(id); }

private:
    std::shared_ptr<IUserSettings> settings;
    FeatureReports& reports;
    std::vector<std::shared_ptr<IFeatureTypeHandler>> handlers;
};
