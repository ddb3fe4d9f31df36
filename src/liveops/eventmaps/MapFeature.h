// A live event with a map of its own: the popups that start it, remind of it and end it, its button beside the main
// map, and the way to its own one. docs/eventmap.md begins with an example.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "levels/EventLevelDatabase.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "map/EventMaps.h"
#include "map/SideMapButtons.h"
#include "platform/MapPopupManager.h"

class IConfigurationManager;
class IInventoryManager;

struct MapFeatureServices {
    std::weak_ptr<IFeatureManager> features;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<MapFacade> maps;
};

struct MapFeatureInstanceCustomData : FeatureInstanceCustomData {
    bool RewardClaimed = false;    // whether the player has got the reward at the end of the map
    bool IsParticipating = false;  // the player has been on the map

    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>()
            .Json("c", &MapFeatureInstanceCustomData::RewardClaimed)
            .Json("ip", &MapFeatureInstanceCustomData::IsParticipating);
    }
};

class MapFeature : public ManagedFeatureHandler, public IMapProgress, public std::enable_shared_from_this<MapFeature> {
public:
    explicit MapFeature(const MapFeatureServices& services)
        : ManagedFeatureHandler(services.features), services(services) {}

    // The player's instance. Ask anew after each wait: another device may have ended it.
    bool IsRunning() const { return Record() != nullptr; }
    virtual bool IsFinished() const { return IsRunning() && Record()->RewardClaimed; }  // there is nothing left to win
    bool IsShown() const;  // whether the event has its button and reminds of itself
    virtual std::string TimeLeftAsText() const;
    std::vector<ItemAmount> Rewards() const;  // at the end of its map
    virtual bool HasPrize() const = 0;        // whether he has come there, and not got them yet

    bool CanStart() const;
    bool Start();  // false when it can't any more
    void End();
    // An event in which nothing is left to win ends while the screen is black, and makes room for the next one.
    void FadeToBlack() override;

    Routine OpenMap();  // runs until the player has left the map; does nothing while he is on an event's map
    Routine Invite(bool isReminder);  // shows what can be won, and leads to the map
    Routine ShowStartView(bool isReminder, EnumeratorResult<bool> wantsToGo);
    Routine ClaimReward();
    void GiveWhatWaits() override;
    // Ends the event, whose time is over, and tells the player. Who has a prize gets it instead, even if he closed the
    // game before that and comes back too late.
    Routine TellOfEnd();

    // ---- What each event says of itself
    virtual MapIdentifier Map() const = 0;  // "TreasureHunt": the names of its popups begin with it
    virtual bool IsSwitchedOn() const { return true; }
    std::optional<LevelAccomplishment> Result(int) const override { return {}; }  // in a level of its map
    std::string InstanceId() const override;
    bool EndsUnseen() const { return IsFinished() || ((!Record()->IsParticipating || IsForgotten()) && !HasPrize()); }

protected:
    virtual int LevelRequired() const = 0;  // a main level that the player must have reached
    virtual int LevelReached() const;       // the farthest that is open to him
    virtual std::vector<ItemAmount> ConfiguredRewards() const = 0;
    virtual bool GiveReward() = 0;  // if he has a prize; false when he has had it
    virtual std::shared_ptr<IFlow> CreateMapFlow() = 0;
    virtual std::string StartView() const = 0;  // templates: a MapFeatureStartView,
    virtual std::string EndView() const = 0;    // and any view that can be closed

    MapFeatureInstanceCustomData* Record() const;

    MapFeatureServices services;
};

// "TreasureHuntStartPopup", "TreasureHuntSessionStartPopup" and "TreasureHuntEndPopup": the configuration's PopupConfig
// says when they have their turn.
std::vector<std::shared_ptr<IMapPopup>> MakeMapFeaturePopups(const std::shared_ptr<MapFeature>& feature);
// "EventMaps/TreasureHuntMapButton", while the event is shown.
std::shared_ptr<ISideMapButtonControllerProvider> MapFeatureSideButton(const std::shared_ptr<MapFeature>& feature);

// The event with its records. `Event` is MapFeature, or derives from it.
template <class Event, class InstanceData, class MetaData = FeatureMetaData, class TypeData = FeatureTypeCustomData>
class MapFeatureHandler : public FeatureTypeHandler<InstanceData, MetaData, TypeData, Event>,
                          public IFeatureNotifications {
public:
    using FeatureTypeHandler<InstanceData, MetaData, TypeData, Event>::FeatureTypeHandler;
    bool IsWorthReminding() const final { return !this->IsFinished(); }

protected:
    // Joins what the event itself has stored on two devices of the same player.
    virtual void MergeProgress(InstanceData& merged, const InstanceData& current, const InstanceData& cloud) = 0;

private:
    void MergeFeatureInstanceStates(InstanceData& merged, const InstanceData& current,
                                    const InstanceData& cloud) final {
        merged.RewardClaimed = current.RewardClaimed || cloud.RewardClaimed;
        merged.IsParticipating = current.IsParticipating || cloud.IsParticipating;
        MergeProgress(merged, current, cloud);
    }
    void MergeFeatureTypeState(TypeData&, const TypeData&, const TypeData&) override {}
};

// Called by the builder of an event. The event runs from then on.
template <class T>
void RegisterMapFeature(const std::shared_ptr<T>& feature, IFeatureManager& features, IMapPopupManager& popups,
                        ISideMapButtonControllerProviderRegistry& sideButtons) {
    features.RegisterFeatureHandler(feature);
    LevelDatabaseCollection::Instance().SetProgress(feature->Map(), feature);
    for (const auto& popup : MakeMapFeaturePopups(feature)) popups.RegisterPopupObject(popup);
    sideButtons.Register(MapFeatureSideButton(feature));
}
