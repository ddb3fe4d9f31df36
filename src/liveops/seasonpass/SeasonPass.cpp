#include "liveops/seasonpass/SeasonPass.h"

#include "boot/BuilderOf.h"
#include "cloud/client/VantrelCloud.h"
#include "liveops/seasonpass/SeasonPassSystemBuilder.h"
#include "liveops/seasonpass/model/SeasonPassLifecycle.h"
#include "liveops/seasonpass/model/SeasonPassReports.h"
#include "liveops/seasonpass/views/SeasonPassViews.h"
#include "runtime/Random.h"

namespace {

// Tells a player who gives up a level that he may get fewer points for it.
class SeasonPassQuitConsequencesPlugin final : public IQuitConsequencesPlugin {
public:
    explicit SeasonPassQuitConsequencesPlugin(const SeasonPassModel& model)
        : activation(model.activation), assets(model.assets), playLevel(model.playLevel) {}
    bool WillShowConsequence() const override {
        return activation->IsSeasonRunning() && assets->AreAssetsReady() && playLevel->WillWorsePointsBeObtained();
    }
    QuitConsequencesDisplay& CreateConsequencesDisplay() override {
        return CreateSeasonPassQuitConsequencesDisplay(playLevel->GetPointsToBeGainedFromCurrentLevelAttempt(),
                                                       playLevel->GetPointsToBeGainedFromNextLevelAttempt());
    }

private:
    std::shared_ptr<SeasonPassActivation> activation;
    std::shared_ptr<SeasonPassAssets> assets;
    std::shared_ptr<SeasonPassPlayLevelController> playLevel;
};

}  // namespace

SeasonPassSystem SeasonPassSystemBuilder::Build() {
    const auto& [features, configuration, settings, inventory, levels, playFlows, lives, shopManager, shop, products,
                 supportedGameItems, placements, sideButtons, buttonEvents, quitConsequences, bundles, downloaders,
                 tutorialConditions, tutorialPersistence, account, liveVersion, deviceTier, tooltips, analytics, news,
                 constants] = needed;
    const SeasonPassModel season =
        MakeSeasonPass({.features = features,
                        .settings = settings,
                        .inventory = inventory,
                        .levels = levels,
                        .shop = shop,
                        .products = products,
                        .configuration = configuration,
                        .tutorialPersistence = tutorialPersistence},
                       *playFlows, std::make_shared<SeasonPassAssets>(*bundles, *downloaders));

    const auto tickets =
        std::make_shared<SeasonPassSupportedGameItems>(season.handler, season.activation, season.progression);
    supportedGameItems->RegisterSupportedGameItems(tickets);
    // After a new installation nobody remembers what a payment was for. Then the catalogue decides, once. The pointers
    // are weak, because events with maps hold the shop.
    shopManager->ShopItemBought.SubscribeForever(
        [known = std::weak_ptr(tickets), products = std::weak_ptr(season.gameItems)](const ShopItem& item) {
            const auto tickets = known.lock();
            const auto sold = products.lock();
            if (tickets && sold && item.CustomTag == SeasonPassFeatureHandler::FEATURE_TYPE_ID)
                tickets->GiveItems(sold->ItemsOf(item.FullIAPIdentifier()),
                                   PurchaseInfoDto{.Transaction = TransactionData{.Id = MakeGuid()}});
        });
    const auto forgetAttempts = [attempts = season.attempts](const FeatureInstance&) { attempts->Clear(); };
    season.activation->FeatureActivated.SubscribeForever(forgetAttempts);
    season.activation->FeatureDeactivated.SubscribeForever(forgetAttempts);
    ReportSeasonPass(analytics, season.activation, season.progression, *season.playLevel, *season.rewards);

    const auto screens = std::make_shared<SeasonPassViews>(
        season, configuration, SeasonPassViews::Services{account, liveVersion, deviceTier, tooltips});
    placements->RegisterRunnable(
        std::make_shared<SeasonPassLifecycleController>(season, tickets, screens, *settings, configuration, lives));
    const auto flow = std::make_shared<SeasonPassFlow>(season, screens);
    const auto profiles = CloudUrl(*constants).empty() ? nullptr : account;  // only a backend makes them
    placements->RegisterRunnable(MakeSeasonPassMainViewRunnable(season, flow, screens, news, profiles, *playFlows),
                                 PlacementIdentifier::PostAnimateAvatar, PlacementBehavior::Unskippable);
    quitConsequences->RegisterPlugin(std::make_shared<SeasonPassQuitConsequencesPlugin>(season));
    AddSeasonPassTutorialCondition(season.tutorial, *tutorialConditions);
    const auto tokensPlacement =
        JoinSeasonPassMapButton(season, flow, *settings, account.get(), *sideButtons, *buttonEvents, *placements);
    return {season.handler, season.activation, season.progression, season.specialRewards, tokensPlacement};
}
template BuilderInfo BuilderOf<SeasonPassSystemBuilder>();
