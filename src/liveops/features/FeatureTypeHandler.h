// Runs one type of features. A handler says what its records are and decides when instances start and end. The feature
// manager does everything else: schedule, clocks, storing, joining with other devices, reminders, reports.
//
//   class SeasonHandler final : public FeatureTypeHandler<SeasonInstanceData, SeasonMetaData, SeasonTypeData> {
//       std::string_view FeatureType() const override { return "season"; }
//       int MetaDataVersion() const override { return 1; }
//       void FadeToBlack() override { if (CanActivateFeature()) ActivateFeature(); }
//       ...
//   };
//
// The records of an instance and of the type must stand in the TypeRegistry.
#pragma once

#include <algorithm>
#include <optional>
#include <string_view>

#include "liveops/features/IFeatureManager.h"

class IFeatureTypeHandler {
public:
    virtual ~IFeatureTypeHandler() = default;

    // The name that the backend uses; each handler has one of its own.
    virtual std::string_view FeatureType() const = 0;
    virtual bool AllowMultipleFeatureInstances() const { return false; }
    virtual bool IsMainMapFeature() const { return false; }  // whether reports of main levels mention it while it runs

    // The newest layout of the settings that this handler understands, and a function that turns the layout of one
    // version into that of the next. If it returns nothing or throws, the instance ends.
    virtual int MetaDataVersion() const { return 0; }
    virtual std::optional<Json> UpgradeMetaData(const Json& metaData, int /*fromVersion*/, int /*toVersion*/) {
        return metaData;
    }

    // Whether these settings make an event that works. With others none begins, and one that runs keeps its own.
    virtual bool IsSound(const FeatureData& /*planned*/) const { return true; }
    // Whether a running instance can change to these settings without taking back what the player has reached in it.
    // Otherwise it keeps its own.
    virtual bool CanChangeTo(const FeatureData& /*planned*/, const ActivatedFeatureInstanceData& /*running*/) const {
        return true;
    }

    // Called while the screen is black, so that instances can start and end unseen.
    virtual void FadeToBlack() {}
    // Called when the backend no longer plans an instance that runs here.
    virtual void FeatureRemovedFromDashboard(const FeatureInstance& instance) = 0;

    // Two devices that run the same event give it the same id here. An instance that the game has made up itself has
    // another Id() on each.
    virtual std::string EventId(const FeatureInstance& instance) const {
        return instance->GetFeatureData().IsLocal() ? std::string(FeatureType()) : instance->Id();
    }
    // Called when the running instance leaves because another device has ended it or begun another one. Gives the
    // player what he has earned in it and not got yet, as the same presents as always, without showing them. What is
    // earned must stand in the instance's record, because this may be one of the other device.
    virtual void GiveWhatWaits() {}

    // Called when another player begins with a copy of this game. Takes out what was paid for, which isn't his.
    virtual void LeavePaid() {}
    // Called when an older game takes the place of the player's. Adds what he has paid for since to its record.
    virtual void KeepPaid(const FeatureTypeData& /*older*/, const FeatureTypeData& /*former*/) {}

    // The records, as the manager handles them; see FeatureTypeHandler.
    virtual const TypeInfo& InstanceDataClass() const = 0;
    virtual const TypeInfo& TypeDataClass() const = 0;
    virtual std::shared_ptr<FeatureInstanceCustomData> MakeInstanceData(const FeatureData& feature) = 0;
    virtual std::shared_ptr<FeatureTypeCustomData> MakeTypeData() = 0;
    virtual void MergeInstanceData(FeatureInstanceCustomData& merged, const FeatureInstanceCustomData& current,
                                   const FeatureInstanceCustomData& cloud) = 0;
    virtual void MergeTypeData(FeatureTypeCustomData& merged, const FeatureTypeCustomData& current,
                               const FeatureTypeCustomData& cloud) = 0;
};

// The manager's answers about a type with one instance at a time.
class ManagedFeatureHandler : public IFeatureTypeHandler {
public:
    explicit ManagedFeatureHandler(std::weak_ptr<IFeatureManager> manager) : manager(std::move(manager)) {}

    FeatureInstance GetActivatedFeature() const { return Manager().GetActivatedFeature(*this); }  // null without one
    bool HasActiveFeature() const { return Manager().HasActiveFeature(*this); }
    int SecondsLeft() const { return Manager().GetStabilizedTimeLeftToFeatureDurationEnd(*this); }  // -1 without one
    bool CanActivateFeature() const { return Manager().CanActivateFeature(*this); }
    FeatureInstance ActivateFeature() { return Manager().ActivateFeature(*this); }
    bool ShouldDeactivateFeature() const { return Manager().ShouldDeactivateFeature(*this); }  // its time is over
    void DeactivateFeature() { Manager().DeactivateFeature(*this); }
    // Whether its time is over, and the next one could begin without it. Who comes back that late wants to hear of
    // that, and not of an end weeks ago.
    bool IsInTheWay() const {
        return ShouldDeactivateFeature() &&
               std::ranges::any_of(Manager().GetAvailableFeatures(*this), [this](const FeatureData& next) {
                   return Manager().CanActivateFeature(*this, next);
               });
    }
    // Whether it ended so long ago that the player has forgotten it. One that was taken back has no such date.
    bool IsForgotten() const { return ShouldDeactivateFeature() && IsForgotten(GetActivatedFeature()); }
    bool IsForgotten(const FeatureInstance& ended) const {
        constexpr int twoWeeks = 14 * 24 * 60 * 60;
        const auto& [planned, begun] = ended->Activation;
        std::int64_t end = planned.CorrectedEndUnixTime();
        if (planned.MaxDuration > 0) end = std::min(end, begun + planned.MaxDuration);
        return end > planned.StartUnixTime && Manager().ServerTime() - end > twoWeeks;
    }

protected:
    IFeatureManager& Manager() const {
        const auto present = manager.lock();
        if (!present) Fail("the feature manager is gone, and {} needs it", FeatureType());
        return *present;
    }

private:
    std::weak_ptr<IFeatureManager> manager;
};

// `Base` is for types that share more than this.
template <class InstanceData, class MetaData, class TypeData, class Base = ManagedFeatureHandler>
class FeatureTypeHandler : public Base {
public:
    using Base::Base;

    // What the player has reached in the active instance, or null without one.
    InstanceData* GetFeatureInstanceCustomData() const {
        const FeatureInstance instance = this->GetActivatedFeature();
        return instance ? &instance->GetCustomInstanceData<InstanceData>() : nullptr;
    }
    std::shared_ptr<const MetaData> GetFeatureInstanceMetaData() const {
        const FeatureInstance instance = this->GetActivatedFeature();
        return instance ? GetMetaData(instance->GetFeatureData()) : nullptr;
    }
    std::shared_ptr<const MetaData> GetMetaData(const FeatureData& feature) const {
        return this->Manager().template GetFeatureInstanceMetaData<MetaData>(feature);
    }
    // What outlives the instances of this type. Null before the handler is registered.
    TypeData* GetFeatureTypeCustomData() const {
        return dynamic_cast<TypeData*>(this->Manager().GetFeatureTypeCustomData(*this).get());
    }

    // Marks the instance's time as over. It then ends like any other whose time is over. If it is planned again before
    // that, it goes on. One that was over before keeps its date, by which it is forgotten.
    void FeatureRemovedFromDashboard(const FeatureInstance& instance) override {
        if (this->Manager().ShouldDeactivateFeature(*this, instance)) return;
        instance->Activation.ActivatedFeatureData.TakeBack();
        this->Manager().Save();
        this->Manager().RenewReminders(*this);
    }

protected:
    virtual InstanceData NewFeatureInstanceCustomData(const FeatureData&) { return {}; }
    virtual TypeData NewFeatureTypeCustomData() { return {}; }
    // Joins the states of two devices of the same player. `merged` is a new record.
    virtual void MergeFeatureInstanceStates(InstanceData& merged, const InstanceData& current,
                                            const InstanceData& cloud) = 0;
    virtual void MergeFeatureTypeState(TypeData& merged, const TypeData& current, const TypeData& cloud) = 0;

private:
    const TypeInfo& InstanceDataClass() const final { return TypeOf<InstanceData>(); }
    const TypeInfo& TypeDataClass() const final { return TypeOf<TypeData>(); }
    std::shared_ptr<FeatureInstanceCustomData> MakeInstanceData(const FeatureData& feature) final {
        return std::make_shared<InstanceData>(NewFeatureInstanceCustomData(feature));
    }
    std::shared_ptr<FeatureTypeCustomData> MakeTypeData() final {
        return std::make_shared<TypeData>(NewFeatureTypeCustomData());
    }
    void MergeInstanceData(FeatureInstanceCustomData& merged, const FeatureInstanceCustomData& current,
                           const FeatureInstanceCustomData& cloud) final {
        MergeFeatureInstanceStates(dynamic_cast<InstanceData&>(merged), dynamic_cast<const InstanceData&>(current),
                                   dynamic_cast<const InstanceData&>(cloud));
    }
    void MergeTypeData(FeatureTypeCustomData& merged, const FeatureTypeCustomData& current,
                       const FeatureTypeCustomData& cloud) final {
        MergeFeatureTypeState(dynamic_cast<TypeData&>(merged), dynamic_cast<const TypeData&>(current),
                              dynamic_cast<const TypeData&>(cloud));
    }
};

// For types whose instances are only shown, and keep nothing: messages, surveys.
template <class MetaData>
class ShownFeatureTypeHandler : public FeatureTypeHandler<FeatureInstanceCustomData, MetaData, FeatureTypeCustomData> {
public:
    using FeatureTypeHandler<FeatureInstanceCustomData, MetaData, FeatureTypeCustomData>::FeatureTypeHandler;
    void FeatureRemovedFromDashboard(const FeatureInstance&) override {}

private:
    using Instance = FeatureInstanceCustomData;
    using Type = FeatureTypeCustomData;
    void MergeFeatureInstanceStates(Instance&, const Instance&, const Instance&) final {}
    void MergeFeatureTypeState(Type&, const Type&, const Type&) final {}
};

// Interfaces that a handler may implement as well.

// Reminds the player on his device before an instance ends.
class IFeatureNotifications {
public:
    virtual ~IFeatureNotifications() = default;
    // Nothing: no reminders.
    virtual std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const = 0;
    virtual bool IsWorthReminding() const { return true; }  // false when there is nothing left to win
    virtual std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const = 0;
};

// Needs bundles or pictures that are downloaded: an instance isn't there until they are.
class IFeatureAssetBundleHandler {
public:
    virtual ~IFeatureAssetBundleHandler() = default;
    virtual std::vector<std::string> GetAssetBundles(const FeatureData& feature) const = 0;  // by name
    // Called when a running instance lacks its assets.
    virtual void FeatureInstanceWasHidden(const FeatureInstance& instance) = 0;
};
class IFeatureUrlFileHandler {
public:
    virtual ~IFeatureUrlFileHandler() = default;
    virtual std::vector<std::string> GetUrlsToCache(const FeatureData& feature) const = 0;
    virtual void FeatureInstanceWasHidden(const FeatureInstance& instance) = 0;
};

// Implemented by handlers that must do something when two devices have different instances, and only one of them can
// stay.
class IEndPreviousFeature {
public:
    virtual ~IEndPreviousFeature() = default;
    virtual void EndPreviousInstanceOfFeature(const FeatureInstance& instance) = 0;
};
