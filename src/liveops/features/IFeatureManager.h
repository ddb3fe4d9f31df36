#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/DateTime.h"
#include "base/GuardedEvent.h"
#include "engine/render/Texture.h"
#include "liveops/features/FeatureData.h"
#include "runtime/Routine.h"

class IFeatureTypeHandler;

// Keeps the schedule of features and those that the player has started. Operations without an instance are for types
// that have one at a time, and an error for others.
//
// Two clocks: what may start follows the backend's time, whatever the device says. What the player sees counting down
// follows the stabilized time, which only jumps while nobody looks.
class IFeatureManager {
public:
    virtual ~IFeatureManager() = default;

    Event<> OnFeatureListUpdated;  // a new schedule came
    GuardedEvent<const FeatureInstance&> OnFeatureActivated, OnFeatureDeactivated;

    // Registers a handler. Each type has one, which must be registered before anything else is asked about the type.
    virtual void RegisterFeatureHandler(std::shared_ptr<IFeatureTypeHandler> handler) = 0;
    // Registers the handlers that no module has registered itself. Called once, as the game is put together.
    virtual void RegisterFeatureHandlers(std::vector<std::shared_ptr<IFeatureTypeHandler>> handlers) = 0;
    virtual const std::vector<std::shared_ptr<IFeatureTypeHandler>>& GetAllFeatureHandlers() const = 0;
    template <class T>
    std::shared_ptr<T> GetFeatureHandler() const {  // the first of this class, or with this interface
        for (const auto& handler : GetAllFeatureHandlers()) {
            if (auto found = std::dynamic_pointer_cast<T>(handler)) return found;
        }
        return nullptr;
    }

    // Planned
    virtual std::vector<FeatureData> GetAvailableFeatures(const IFeatureTypeHandler& handler) const = 0;  // right now
    virtual std::optional<FeatureData> GetAvailableFeature(const IFeatureTypeHandler& handler) const = 0;
    // Gives features that the backend offers and that haven't ended here, even if they can't start now.
    virtual std::optional<FeatureData> GetFeature(const IFeatureTypeHandler& handler) const = 0;
    virtual std::optional<FeatureData> GetFeature(const IFeatureTypeHandler& handler, std::string_view id) const = 0;
    virtual std::vector<FeatureData> GetFeatures(const IFeatureTypeHandler& handler) const = 0;
    virtual std::vector<FeatureData> GetAllCloudUpcomingFeatures() const = 0;  // of all types
    // Asks the backend for a new schedule. The error is empty on success. Does nothing while another update runs.
    virtual void UpdateFeatureLists(std::function<void(const std::string& error)> callback) = 0;
    virtual Routine WaitForFeatureListUpdate() = 0;

    // Started, with everything that they need on this device
    virtual std::vector<FeatureInstance> GetActivatedFeatures(const IFeatureTypeHandler& handler) const = 0;
    virtual FeatureInstance GetActivatedFeature(const IFeatureTypeHandler& handler) const = 0;
    virtual FeatureInstance GetActivatedFeature(const IFeatureTypeHandler& handler, std::string_view id) const = 0;
    // Whether an instance is on. Everybody who shows something of a feature, or gives something for it, asks this.
    bool HasActiveFeature(const IFeatureTypeHandler& handler) const {
        return std::ranges::any_of(GetActivatedFeatures(handler),
                                   [&](const FeatureInstance& instance) { return IsOn(handler, instance); });
    }
    // An instance is on until it has been ended. While its time seems to be over, but nobody has confirmed that, it is
    // hidden, and it comes back if only the device's clock was wrong.
    bool IsOn(const IFeatureTypeHandler& handler, const FeatureInstance& instance) const {
        return GetStabilizedTimeLeftToFeatureDurationEnd(instance) > 0 || ShouldDeactivateFeature(handler, instance);
    }
    virtual std::vector<FeatureInstance> GetAllActivatedFeatures() const = 0;
    virtual std::vector<std::string> GetAllMainMapActiveFeatureTypes() const = 0;
    // Started, whatever they lack
    virtual std::vector<FeatureInstance> GetActivatedFeaturesUnfiltered(const IFeatureTypeHandler& handler) const = 0;
    virtual std::vector<FeatureInstance> GetAllActivatedFeaturesUnfiltered() const = 0;
    bool IsFeatureActivated(const IFeatureTypeHandler& handler) const {
        return !GetActivatedFeaturesUnfiltered(handler).empty();
    }
    virtual bool IsFeatureDeactivated(std::string_view id) const = 0;
    virtual std::vector<std::string> GetDeactivatedFeatureIds() const = 0;

    // Starting an instance. ActivateFeature returns null when it can't be started or has been started already.
    virtual bool CanActivateFeature(const IFeatureTypeHandler& handler) const = 0;
    virtual bool CanActivateFeature(const IFeatureTypeHandler& handler, const FeatureData& feature) const = 0;
    virtual bool CanActivateLocalFeature(const IFeatureTypeHandler& handler) const = 0;
    virtual FeatureInstance ActivateFeature(IFeatureTypeHandler& handler) = 0;
    virtual FeatureInstance ActivateFeature(IFeatureTypeHandler& handler, const FeatureData& feature) = 0;
    // Starts an instance that the game makes up itself, for this many seconds.
    virtual FeatureInstance ActivateLocalFeature(IFeatureTypeHandler& handler, int duration, Json metaData = {}) = 0;

    // Ending an instance, which then never comes back on this account.
    virtual bool ShouldDeactivateFeature(const IFeatureTypeHandler& handler) const = 0;  // its time is over
    virtual bool ShouldDeactivateFeature(const IFeatureTypeHandler& handler, const FeatureInstance& instance) const = 0;
    virtual void DeactivateFeature(const IFeatureTypeHandler& handler) = 0;
    virtual void DeactivateFeature(const IFeatureTypeHandler& handler, FeatureInstance instance) = 0;

    // Seconds, of the backend's clock and of the one on screen. -1 when the type has no instance.
    virtual std::int64_t ServerTime() const = 0;  // since 1970; 0 until the backend has told it once
    virtual std::int64_t StabilizedServerTime() const = 0;
    // Whether the device's clock may end something for good. It may not while it contradicts the backend, nor before
    // the backend has told its time since the player opened the game. Without a backend it may unless it was set since
    // then.
    virtual bool IsDeviceTimeRight() const = 0;
    virtual int GetTimeLeftToFeatureStart(const FeatureData& feature) const = 0;
    virtual int GetTimeLeftToFeatureDurationEnd(const FeatureInstance& instance) const = 0;
    virtual int GetStabilizedTimeLeftToFeatureDurationEnd(const FeatureInstance& instance) const = 0;
    virtual int GetStabilizedTimeLeftToFeatureDurationEnd(const IFeatureTypeHandler& handler) const = 0;
    virtual int GetStabilizedTimePassedSinceFeatureActivation(const FeatureInstance& instance) const = 0;
    virtual int GetStabilizedTimeLeftToFeatureActivationWindowClose(const FeatureData& feature) const = 0;

    // Records. Change them in place, and save.
    virtual std::shared_ptr<FeatureTypeCustomData> GetFeatureTypeCustomData(
        const IFeatureTypeHandler& handler) const = 0;  // null before its handler is registered
    template <Described MetaData>
    std::shared_ptr<const MetaData> GetFeatureInstanceMetaData(const FeatureData& feature) const {
        return std::static_pointer_cast<const MetaData>(GetDecodedMetaData(feature, TypeOf<MetaData>()));
    }
    virtual void Save() = 0;
    // Schedules the reminders of what runs anew: their words have changed, or nobody needs them any more.
    virtual void RenewReminders(const IFeatureTypeHandler& handler) = 0;
    // A picture that the handler has named in GetUrlsToCache. Null when it isn't here.
    virtual std::shared_ptr<Texture> LoadTextureFromCache(const IFeatureTypeHandler& handler,
                                                          const std::string& url) const = 0;

protected:
    virtual std::shared_ptr<const void> GetDecodedMetaData(const FeatureData& feature, const TypeInfo& type) const = 0;
};
