#pragma once

#include "liveops/features/FeatureTypeHandler.h"

// When a type with one instance at a time starts and ends, as its own module sees it.
class IFeatureActivation {
public:
    virtual ~IFeatureActivation() = default;
    GuardedEvent<const FeatureInstance&> FeatureActivated, FeatureDeactivated;

    virtual std::string FeatureID() const = 0;  // of the active instance; empty when there is none
    virtual bool FeatureEnabled() const = 0;
    virtual bool ShouldActivateFeature() const = 0;
    virtual bool ShouldActivateLocalFeature(int unlockedLevelIndex) const = 0;
    virtual void ActivateFeature() = 0;
    virtual void ActivateLocalFeature() = 0;
    virtual bool HasActiveFeature() const = 0;
    virtual int GetSecondsLeft() const = 0;  // -1 when there is no instance
    virtual bool ShouldDeactivateFeature() const = 0;
    virtual void DeactivateFeature() = 0;
};

template <class MetaData>
class FeatureActivationBase : public IFeatureActivation {
public:
    FeatureActivationBase(std::shared_ptr<IFeatureManager> manager, std::shared_ptr<ManagedFeatureHandler> handler)
        : manager(std::move(manager)), handler(std::move(handler)) {
        deactivated = this->manager->OnFeatureDeactivated.Subscribe([this](const FeatureInstance& instance) {
            if (instance->GetFeatureData().Type == this->handler->FeatureType()) FeatureDeactivated.Raise(instance);
        });
    }

    std::string FeatureID() const override {
        const FeatureInstance instance = handler->GetActivatedFeature();
        return instance ? instance->Id() : "";
    }
    bool ShouldActivateFeature() const override {
        if (!FeatureEnabled() || !handler->CanActivateFeature()) return false;
        const auto feature = manager->GetAvailableFeature(*handler);
        return feature && ShouldActivateFeatureInternal(*manager->GetFeatureInstanceMetaData<MetaData>(*feature));
    }
    bool ShouldActivateLocalFeature(int unlockedLevelIndex) const override {
        return FeatureEnabled() && manager->CanActivateLocalFeature(*handler) && !HasActiveFeature() &&
               ShouldActivateLocalFeatureInternal(unlockedLevelIndex);
    }
    void ActivateFeature() override { Begin(handler->ActivateFeature()); }
    void ActivateLocalFeature() override { Begin(manager->ActivateLocalFeature(*handler, LocalFeatureDuration())); }
    bool HasActiveFeature() const override { return handler->HasActiveFeature(); }
    int GetSecondsLeft() const override { return handler->SecondsLeft(); }
    bool ShouldDeactivateFeature() const override { return handler->ShouldDeactivateFeature(); }
    void DeactivateFeature() override { handler->DeactivateFeature(); }

protected:
    virtual int LocalFeatureDuration() const = 0;  // seconds
    virtual bool ShouldActivateFeatureInternal(const MetaData& metaData) const = 0;
    virtual bool ShouldActivateLocalFeatureInternal(int unlockedLevelIndex) const = 0;
    virtual void SetupFeatureInstance(const FeatureInstance& instance) = 0;

    std::shared_ptr<IFeatureManager> manager;
    std::shared_ptr<ManagedFeatureHandler> handler;

private:
    void Begin(const FeatureInstance& instance) {
        if (!instance) return;
        SetupFeatureInstance(instance);
        FeatureActivated.Raise(instance);
    }

    Subscription deactivated;
};
