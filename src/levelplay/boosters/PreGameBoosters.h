#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "inventory/BoostersForSaga.h"
#include "levelplay/session/BoosterInfo.h"

// What the player chose before a level, on its way from the view that asks to the level that begins.
class IPreGameBoosters {
public:
    virtual ~IPreGameBoosters() = default;
    std::optional<std::vector<InventoryItem>> AutoSelectedBoosters;  // for the next view
    virtual const std::vector<BoosterInfo>& GetPreGameSelectedBoosters() const = 0;
    virtual void SetPreGameBoosters(std::vector<BoosterInfo> boosters) = 0;
    virtual bool ShouldUseSuperAimMonocular() const = 0;
};
class PreGameBoosters final : public IPreGameBoosters {
public:
    explicit PreGameBoosters(std::shared_ptr<IConfigurationManager> configuration)
        : configuration(std::move(configuration)) {}
    const std::vector<BoosterInfo>& GetPreGameSelectedBoosters() const override { return chosen; }
    void SetPreGameBoosters(std::vector<BoosterInfo> boosters) override { chosen = std::move(boosters); }
    bool ShouldUseSuperAimMonocular() const override {
        return configuration->GetConfig<BoosterConfig>()->UseSuperAimMonocular;
    }

private:
    std::shared_ptr<IConfigurationManager> configuration;
    std::vector<BoosterInfo> chosen;
};
