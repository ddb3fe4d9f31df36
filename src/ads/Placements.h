// Named points of the game's flows at which other modules get a chance to run something: a popup, an offer, an ad.
// Modules register what they have once; the configuration decides what runs where, and in which order.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/ConfigProvider.h"
#include "runtime/Routine.h"
#include "ui/UIViewManager.h"

enum class PlacementIdentifier : int { None, PreAnimateAvatar, PostAnimateAvatar, SessionStart };
enum class PlacementBehavior : int { Skippable, Unskippable };

// Shows views for a placement, and counts them.
class IPlacementViewMediator : public IViewPresenter {
public:
    virtual int GetViewShownCount() const = 0;
    virtual void ResetViewShownCount() = 0;
};

class IPlacementRunnable {
public:
    virtual ~IPlacementRunnable() = default;
    virtual std::string ID() const = 0;
};
class IPlacementRunnableNoBreak : public IPlacementRunnable {
public:
    virtual Routine Run(std::shared_ptr<IPlacementViewMediator> views) = 0;
};
// May end the placement, and with it the sequence that the placement belongs to.
class IPlacementRunnableCanBreak : public IPlacementRunnable {
public:
    virtual Routine Run(std::shared_ptr<IPlacementViewMediator> views, EnumeratorResult<bool> breakFlow) = 0;
};

class IPlacementRunnableRegistry {
public:
    virtual ~IPlacementRunnableRegistry() = default;
    using Runnables = std::vector<std::shared_ptr<IPlacementRunnable>>;

    // Each ID once. The placement and behavior are for as long as no placement's configuration mentions the runnable.
    virtual void RegisterRunnable(std::shared_ptr<IPlacementRunnable> runnable,
                                  PlacementIdentifier defaultPlacement = PlacementIdentifier::None,
                                  PlacementBehavior defaultBehavior = PlacementBehavior::Skippable) = 0;
    virtual Runnables GetRunnables(PlacementIdentifier placement, PlacementBehavior behavior) = 0;
};

class IPlacementRunner {
public:
    virtual ~IPlacementRunner() = default;
    // Runs only what can't break the flow.
    virtual Routine Run(PlacementIdentifier placement) = 0;
    virtual Routine Run(PlacementIdentifier placement, EnumeratorResult<bool> wasFlowBroken) = 0;
};

struct PlacementRunnableData {
    std::string id;
    bool enabled = false;
    static void Describe(auto& type) {
        type.Json("ID", &PlacementRunnableData::id).Json("Enabled", &PlacementRunnableData::enabled);
    }
};
struct PlacementConfigData {
    int viewLimit = 0;  // no further skippable ones once so many views were shown; 0: no limit
    std::vector<PlacementRunnableData> unskippable, skippable;
    static void Describe(auto& type) {
        type.Json("ViewLimit", &PlacementConfigData::viewLimit).Json("Unskippable", &PlacementConfigData::unskippable);
        type.Json("Skippable", &PlacementConfigData::skippable);
    }
};
struct PlacementsConfig {
    std::optional<PlacementConfigData> preAnimateAvatar, postAnimateAvatar, sessionStart;
    const PlacementConfigData* Find(PlacementIdentifier placement) const;
    static void Describe(auto& type) {
        type.With(ConfigProvider{"Placements"}).Json("PreAnimateAvatar", &PlacementsConfig::preAnimateAvatar);
        type.Json("PostAnimateAvatar", &PlacementsConfig::postAnimateAvatar)
            .Json("SessionStart", &PlacementsConfig::sessionStart);
    }
};
