#include "levelplay/board/modules/LogicModules.h"

#include "levelplay/board/modules/BonusModules.h"
#include "levelplay/board/modules/MorphModule.h"
#include "levelplay/board/modules/SeagullModule.h"
#include "levelplay/board/modules/SquidModule.h"
#include "levelplay/boosters/OneTurnBoosters.h"

std::vector<std::unique_ptr<LogicModule>> MakeLogicModules() {
    std::vector<std::unique_ptr<LogicModule>> modules;
    modules.push_back(std::make_unique<MorphModule>());
    modules.push_back(std::make_unique<BonusDropModule>());
    modules.push_back(std::make_unique<BonusCollectModule>());
    modules.push_back(std::make_unique<BoosterPieceSpawnModule>());
    modules.push_back(std::make_unique<BoosterPieceCollectModule>());
    modules.push_back(std::make_unique<SquidModule>());
    modules.push_back(std::make_unique<SeagullModule>());
    return modules;
}
