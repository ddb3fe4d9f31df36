#include "game/flows/PlayLevelsFlow.h"

#include "levels/LevelDatabase.h"

namespace {

class DirectLevelFlow final : public MainLevelFlow {
public:
    using MainLevelFlow::MainLevelFlow;
    bool ConsumesNormalLives() const override { return false; }
    bool SkipLevelStartView() const override { return true; }
};

}  // namespace

PlayLevelsFlow::PlayLevelsFlow(MainLevelServices newServices, int firstLevel)
    : services(std::move(newServices)),
      index(services.progression->GetDatabase()->NonGateIndexToDotIndex(firstLevel - 1)) {}

Routine PlayLevelsFlow::Run() {
    const auto database = services.progression->GetDatabase();
    while (true) {
        if (database->GetGateIndex(index) >= 0) ++index;
        if (!database->ValidateLevelIndex(index)) index = 0;
        const auto flow = std::make_shared<DirectLevelFlow>(services, database->GetLevel(index));
        co_yield flow->Run();
        if (flow->NextDotIndexToOpen() > 0) index = flow->NextDotIndexToOpen();
    }
}
