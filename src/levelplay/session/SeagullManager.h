#pragma once

#include <memory>

#include "inventory/InventoryItem.h"
#include "levelplay/effects/SeagullEffect.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"

struct SeagullConfig {
    bool IsActive = false;
    int SpawnIntervalInLevelEnds = 5;
    std::vector<ItemAmount> Rewards;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"SeagullConfig"})
            .Json("IsActive", &SeagullConfig::IsActive)
            .Json("SpawnIntervalInLevelEnds", &SeagullConfig::SpawnIntervalInLevelEnds)
            .Json("Rewards", &SeagullConfig::Rewards);
    }
};

// Knows when the seagull with the presents is due again: after so many levels that were won or lost since it last flew.
class SeagullManager {
public:
    explicit SeagullManager(std::shared_ptr<IConfigurationManager> configuration)
        : configuration(std::move(configuration)) {}

    bool IsSeagullActive() const { return Config()->IsActive; }
    bool IsSeagullReady() const { return SpawnSeagullCounter() >= Config()->SpawnIntervalInLevelEnds; }
    int SpawnSeagullCounter() const;
    void MarkCount();
    void ResetCount();

    std::vector<ItemAmount> GetRewards() const { return ItemPackageExtensions::GetGifts(Config()->Rewards); }

    // The parameters of a seagull that only belongs to the sky. It flies nearer as the turn of the one with presents
    // approaches.
    SeagullEffect::SetupParameters GetBackgroundParams() const;

private:
    std::shared_ptr<const SeagullConfig> Config() const { return configuration->GetConfig<SeagullConfig>(); }
    std::shared_ptr<IConfigurationManager> configuration;
};
