#include "liveops/seasonpass/model/SeasonPassModel.h"

SeasonPassModel MakeSeasonPass(const SeasonPassServices& game, IPlayFlowEvents& playFlows,
                               std::shared_ptr<SeasonPassAssets> assets) {
    SeasonPassModel all{.assets = std::move(assets)};
    all.specialRewards = std::make_shared<SeasonPassSpecialRewardsRegistry>();
    all.handler = std::make_shared<SeasonPassFeatureHandler>(game.features, game.inventory);
    all.activation = std::make_shared<SeasonPassActivation>(game.features, all.handler, game.levels, game.configuration,
                                                            all.specialRewards);
    all.progression = std::make_shared<SeasonPassProgression>(game.features, all.handler);
    all.gameItems = std::make_shared<SeasonPassGameItemsHandler>(all.handler, all.activation, all.progression,
                                                                 game.shop, game.products);
    all.rewards =
        std::make_shared<SeasonPassRewardsController>(all.handler, all.progression, all.gameItems, game.inventory);
    all.tutorial = std::make_shared<SeasonPassTutorialStatusQuerier>(all.handler, all.activation, all.progression,
                                                                     game.configuration, game.tutorialPersistence);
    all.attempts = std::make_shared<MapAttemptsProvider>(game.settings, playFlows);
    all.playLevel = std::make_shared<SeasonPassPlayLevelController>(
        SeasonPassPlayLevelController::Services{.handler = all.handler,
                                                .activation = all.activation,
                                                .progression = all.progression,
                                                .attempts = all.attempts,
                                                .configuration = game.configuration},
        playFlows);
    game.features->RegisterFeatureHandler(all.handler);
    return all;
}
