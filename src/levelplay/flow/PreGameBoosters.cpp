#include "levelplay/flow/PreGameBoosters.h"

#include "boot/BuilderOf.h"
#include "inventory/BoostersForSaga.h"
#include "levelplay/flow/QXDBoostersSystemBuilder.h"

namespace {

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

}  // namespace

QXDBoostersSystem QXDBoostersSystemBuilder::Build() { return {std::make_shared<PreGameBoosters>(std::get<0>(needed))}; }
template BuilderInfo BuilderOf<QXDBoostersSystemBuilder>();
