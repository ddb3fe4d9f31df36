#include "liveops/seasonpass/model/SeasonPassServices.h"

SeasonPassServices MakeSeasonPass(SeasonPassServices game, IPlayFlowEvents& playFlows,
                                  std::shared_ptr<SeasonPassAssets> assets) {
    SeasonPassServices all = std::move(game);
    all.assets = std::move(assets);
    all.specialRewards = std::make_shared<SeasonPassSpecialRewardsRegistry>();
    all.handler = std::make_shared<SeasonPassFeatureHandler>(all.features);
    all.activation = std::make_shared<SeasonPassActivation>(all.features, all.handler, all.levels, all.configuration,
                                                            all.specialRewards);
    all.progression = std::make_shared<SeasonPassProgression>(all.features, all.handler);
    all.gameItems = std::make_shared<SeasonPassGameItemsHandler>(all.handler, all.activation, all.progression, all.shop,
                                                                 all.products);
    all.rewards =
        std::make_shared<SeasonPassRewardsController>(all.handler, all.progression, all.gameItems, all.inventory);
    all.tutorial = std::make_shared<SeasonPassTutorialStatusQuerier>(all.handler, all.activation, all.progression,
                                                                     all.configuration, all.tutorialPersistence);
    all.attempts = std::make_shared<MapAttemptsProvider>(all.settings, playFlows);
    all.playLevel = std::make_shared<SeasonPassPlayLevelController>(
        SeasonPassPlayLevelController::Services{
            .handler = all.handler,
            .activation = all.activation,
            .progression = all.progression,
            .attempts = all.attempts,
            .configuration = all.configuration,
            .hasSeenTutorial = [tutorial = all.tutorial] { return tutorial->HasSeenTutorial(); }},
        playFlows);
    all.features->RegisterFeatureHandler(all.handler);
    return all;
}
