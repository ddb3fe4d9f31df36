// Besides items of the inventory a stage may promise something that another module owns and draws, such as a frame for
// the player's portrait. Such a module registers a provider here. None does yet.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

class ISeasonPassSpecialRewardProvider {
public:
    virtual ~ISeasonPassSpecialRewardProvider() = default;
    virtual int GetPriority() const = 0;  // the highest is asked first
    virtual bool DoesSpecialRewardExists(std::string_view rewardId) const = 0;
    // The functions below are only called for rewards that exist.
    virtual std::string GetLocalizedPrizeNameForReward(std::string_view rewardId) const = 0;
    virtual std::string GetCategory(std::string_view rewardId) const = 0;  // for reports
    // Loads a reward of the running season. This is called whenever the map comes, and does nothing when the reward has
    // been loaded already.
    virtual void LoadSpecialReward(std::string_view rewardId) = 0;
    virtual void LoadAndDisplaySpecialReward(SceneObject& presenter, std::string_view rewardId) = 0;
};

class SeasonPassSpecialRewardsRegistry final {
public:
    void RegistrySpecialReward(std::shared_ptr<ISeasonPassSpecialRewardProvider> provider);

    // The picture that stands for all rewards of the pass, which the track draws by itself. It can't be claimed.
    static bool IsRewardPreviewItem(std::string_view rewardId);
    // The first provider that knows this reward, or null.
    std::shared_ptr<ISeasonPassSpecialRewardProvider> Find(std::string_view rewardId) const;
    bool DoesSpecialRewardExists(std::string_view rewardId) const { return Find(rewardId) != nullptr; }
    std::string GetLocalizedPrizeNameForReward(std::string_view rewardId) const;  // empty when nobody knows it
    std::string GetCategory(std::string_view rewardId) const;                     // likewise
    // Shows the reward. Does nothing when no provider knows it.
    void LoadAndShowSpecialReward(SceneObject* presenter, std::string_view rewardId) const;

private:
    std::vector<std::shared_ptr<ISeasonPassSpecialRewardProvider>> providers;
};
