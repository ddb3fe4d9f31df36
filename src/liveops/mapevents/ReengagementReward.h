// Welcomes players who were away for days: with items, and more balls in their next level, or an open gate.
#pragma once

#include <memory>
#include <vector>

#include "boot/FlowStack.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/UserSettings.h"
#include "levels/IComebackReward.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"
#include "map/GateManager.h"
#include "platform/Configuration.h"
#include "runtime/DateHelper.h"

class IInventoryManager;

struct ReengagementRewardsConfig {
    int DaysAwayRequired = 0;  // with 0 or less, nobody is welcomed
    std::vector<ItemAmount> Items;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"ReengagementRewardsConfig"})
            .Json("DaysAwayRequired", &ReengagementRewardsConfig::DaysAwayRequired)
            .Json("Items", &ReengagementRewardsConfig::Items);
    }
};

class ReengagementRewardManager final : public IComebackReward {
public:
    struct PersistableState {
        DateTime LastDateVisitedMap = DateHelper::DefaultTime();  // never yet
        int LevelIndex = -1;        // the entry of the main map whose level has more balls
        bool IsPopupShown = false;  // whether the additional balls wait there

        // Takes the later visit, because a player who plays on another device wasn't away.
        void MergeFromOther(const PersistableState& newest, const PersistableState*);
        static void Describe(auto& type) {
            type.With(PrivateSettings<PersistableState>("rer"))
                .Json("ldvm", &PersistableState::LastDateVisitedMap)
                .Json("li", &PersistableState::LevelIndex)
                .Json("ips", &PersistableState::IsPopupShown);
        }
    };
    struct Services {
        std::shared_ptr<IMainProgression> progression;
        std::shared_ptr<IInventoryManager> inventory;
        std::shared_ptr<GateManager> gates;
        std::shared_ptr<IUserSettings> settings;
        std::shared_ptr<IConfigurationManager> configuration;
        std::shared_ptr<IFlowStack> flows;
        std::shared_ptr<PresentPlayer> player;
        std::shared_ptr<IFeatureManager> features;  // for its clock
        std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>();
    };
    explicit ReengagementRewardManager(Services services)
        : services(std::move(services)), config(this->services.configuration) {}

    bool IsActiveOnLevel(int mainLevelIndex) const override;

    // Called when the player is on the map. Returns whether he was away for so long that he is welcomed back. Otherwise
    // his absence is counted from now on. If he seems to have been away, the answer waits until the time is confirmed
    // and his other devices have been heard.
    bool VisitMap();
    struct Gift {
        std::vector<ItemAmount> items;
        bool hasOpenedGate = false, hasMoreBalls = false;
    };
    Gift Give();
    Routine Welcome();

private:
    PersistableState& State() const { return services.settings->GetSettings<PersistableState>(); }
    bool IsDue() const;
    bool IsLevelWaiting() const;  // where more balls help him

    Services services;
    ConfigGetter<ReengagementRewardsConfig> config;
};
