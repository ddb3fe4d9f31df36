#include "lobby/offers/OutOfMoves.h"

#include "ads/RewardedVideoButton.h"
#include "base/Errors.h"
#include "base/Text.h"
#include "boot/GameEventManager.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/flow/UnusedBoostersQuerier.h"
#include "platform/Configuration.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/UIViewManager.h"

namespace {

const AdGroupContext outOfMoves = "OutOfMoves";
constexpr std::string_view wasOffered = "SpecialContinueOfferDidShow";

}  // namespace

// ---- The view

void OutOfMovesView::Describe(Description<OutOfMovesView>& type) {
    type.Extends<ContinueOfferView>()
        .Field("goalsLeftLabel", &OutOfMovesView::goalsLeftLabel)
        .Field("goalCat", &OutOfMovesView::goalCat)
        .Field("goalRows", &OutOfMovesView::goalRows)
        .Field("normalContinuePivot", &OutOfMovesView::normalContinuePivot)
        .Field("specialContinuePivot", &OutOfMovesView::specialContinuePivot)
        .Field("adsPivot", &OutOfMovesView::adsPivot)
        .Field("giveUpBesideAds", &OutOfMovesView::giveUpBesideAds)
        .Field("adsButtonNumberOfMovesLabel", &OutOfMovesView::adsButtonNumberOfMovesLabel)
        .Field("adsButtonWithSpinner", &OutOfMovesView::adsButtonWithSpinner)
        .Message("WatchAdClicked", &OutOfMovesView::WatchAdClicked);
}

void OutOfMovesView::CountRows() {
    goalCat->SetActive(false);
    goalRows->SetActive(true);
}

void OutOfMovesView::SetSpecialContinuePivot(bool isSpecialContinueAvailable) {
    normalContinuePivot->SetActive(!isSpecialContinueAvailable);
    specialContinuePivot->SetActive(isSpecialContinueAvailable);
}

// The button to give up moves aside for the video's button.
void OutOfMovesView::SetAdsButtonVisibility(bool isVisible) {
    adsPivot->SetActive(isVisible);
    if (isVisible) dismissButton->Owner().SetPosition(giveUpBesideAds->Position());
}

// ---- More than balls

bool SpecialContinueQuerier::ShouldShowSpecialContinueForSession(const LevelSession& session) const {
    if (config.Probability <= 0 || session.Level().IsCompleted() ||
        session.GetContinuousFailsForThisLevel() < config.NeedToFailXTimes)
        return false;
    if (VantrelPlayerPrefs::GetBool(wasOffered))
        return GlobalRandom::Value() < static_cast<float>(config.Probability) * 0.01f;
    VantrelPlayerPrefs::SetBool(wasOffered, true);
    return true;
}

// ---- Balls for a video

bool OutOfMovesAdPlacementController::AreAdsAvailable() const {
    return videos->IsPlacementEnabled(outOfMoves) &&
           session->GetContinuousFailsForThisLevel() >= config.AttemptsRequired - 1;
}

Routine OutOfMovesAdPlacementController::Run(Handle<OutOfMovesView> view) {
    const bool isAvailable = AreAdsAvailable();
    view->SetAdsButtonVisibility(isAvailable);
    if (!isAvailable || !view->AdButton()) co_return;
    videos->RequestVideo();
    view->AdButton()->SetPrimaryTitle(L::Get("Free Moves [A]"));
    view->SetAdsNumberOfMoves("+" + std::to_string(config.NumberOfMoves));
    const Subscription watching = view->WatchAdButtonClicked.Subscribe([this] {
        if (std::exchange(isWatching, true)) return;
        watchingSince = Time::Now();
        FiberCtrl::Pool().Run(WatchAd(weak_from_this(), videos));
    });
    while (view) {
        ReflectVideo(*view->AdButton(), *videos, outOfMoves);
        co_yield FiberHelper::Wait(0.1f);
    }
}

bool OutOfMovesAdPlacementController::IsVideoComing() const { return isWatching && Time::Now() - watchingSince < 3; }

// Shows the video. The offer may have closed before the video ends. The level goes on when nothing covers it any more.
Routine OutOfMovesAdPlacementController::WatchAd(std::weak_ptr<OutOfMovesAdPlacementController> offer,
                                                 std::shared_ptr<IRewardedVideoPresenter> videos) {
    const EnumeratorResult<bool> wasWatched;
    co_yield videos->ShowRewardedVideo({outOfMoves, "Continue", 10},
                                       [wasWatched](bool isCompleted) { wasWatched.value = isCompleted; });
    const auto self = offer.lock();
    if (!self) co_return;
    self->isWatching = false;
    if (wasWatched)
        self->VideoCompleted.Raise(self->config.NumberOfMoves);
    else
        videos->RequestVideo();
}

// ---- The offer

Routine OutOfMovesViewController::ShowView() {
    const auto self = shared_from_this();
    const SceneObject* original = Resources::LoadTemplate("LevelPlaying/OutOfMovesView");
    if (!original) Fail("there is no offer for who has no balls left");
    auto& view = SceneObject::Clone(*original).Need<OutOfMovesView>();
    UIViewManager::Instance().ShowViewInstance(view);
    SetContinue(view);
    if (session->IsEndlessLevel()) view.CountRows();
    view.SetGoalsLeft(
        session->IsEndlessLevel()
            ? Text::Fill(L::Get("{0} rows"), {std::to_string(session->Turn().Board().GetNumberOfRowsClearedByPlayer())})
            : std::to_string(session->LevelGoalPiecesCollected()) + "/" + std::to_string(session->TotalGoalAmount()));

    ads = std::make_shared<OutOfMovesAdPlacementController>(
        session, services.videos, services.configuration->GetConfig<RewardedAdConfig>()->OOMPlacement);
    const Subscription watched = ads->VideoCompleted.Subscribe([this](int balls) {
        if (balls < 1 || IsClosed()) return;
        movesAddedByAd = balls;
        KeepPlaying();
    });
    // If the player buys such boosters elsewhere meanwhile, he can use one of them to go on.
    const Subscription bought =
        services.shop->ShopItemBought.Subscribe([this, shown = Handle(&view)](const ShopItem& item) {
            if (shown && !IsClosed() && item.Amount(InventoryItem::BoosterExtraMoves) > 0) SetContinue(*shown);
        });
    const auto adsFiber = Fiber::Run(ads->Run(&view));
    co_yield Decide(&view);
    adsFiber->Terminate();
}

void OutOfMovesViewController::SetContinue(OutOfMovesView& view) {
    const int boosters = services.inventory->GetAmount(InventoryItem::BoosterExtraMoves);
    const InventoryItem found = FindExtraBooster();
    isSpecialContinue = boosters == 0 && !found.IsAbsent() && IsSpecialContinueAvailable();
    extraBooster = isSpecialContinue ? found : InventoryItem::None;
    view.SetSpecialContinuePivot(isSpecialContinue);
    view.SetDescriptionText(boosters > 0
                                ? Text::Fill(L::Get("You have {0} boosters for it!"), {L::FormatNumber(boosters)})
                            : isSpecialContinue         ? L::Get("Get Special Rewards to finish the level!")
                            : session->IsEndlessLevel() ? L::Get("Get 10 more bubbles, and climb on!")
                                                        : L::Get("Get 10 more bubbles to finish the level!"));
    const auto item = services.shop->GetShopItem(ContinueShopItem());
    view.SetContinueTitleAndPrice(L::Get("Keep Playing"), boosters > 0 || !item ? 0 : item->CurrencyPrice);
}

ShopItemIdentifier OutOfMovesViewController::ContinueShopItem() const {
    return isSpecialContinue ? ShopItemIdentifier::ContinueSpecial : ShopItemIdentifier::Continue;
}

bool OutOfMovesViewController::IsSpecialContinueAvailable() const {
    const auto item = services.shop->GetShopItem(ShopItemIdentifier::ContinueSpecial);
    return item && !session->IsEndlessLevel() && services.inventory->Coins() >= item->CurrencyPrice &&
           SpecialContinueQuerier(*services.configuration->GetConfig<SpecialContinueOfferConfig>())
               .ShouldShowSpecialContinueForSession(*session);
}

InventoryItem OutOfMovesViewController::FindExtraBooster() const {
    const auto& isUnlocked = session->Services().isBoosterUnlocked;
    const UnusedBoostersQuerier unused(
        [&](const std::string& item) { return isUnlocked && isUnlocked(item, session->Level()); });
    const std::string found = unused.GetRandomUnusedBoosterForLevelSession(*session);
    return found.empty() ? InventoryItem::None : InventoryItem(found);
}

void OutOfMovesViewController::Purchase() {
    if (services.inventory->GetAmount(InventoryItem::BoosterExtraMoves) < 1) return SpendCoins(ContinueShopItem());
    services.inventory->Consume(InventoryItem::BoosterExtraMoves, 1, "OutOfMoves");
    if (const auto& events = session->Services().gameEvents)
        events->Emit(GameEventType::BoosterUsed, InventoryItem::BoosterExtraMoves);
    KeepPlaying();
}

// ---- What follows

Routine OutOfMovesFlow::Offer() {
    const auto self = shared_from_this();
    const auto offer = std::make_shared<OutOfMovesViewController>(services, session);
    co_yield offer->ShowView();
    if (!offer->ShouldContinue()) {
        session->SetState(LevelSessionState::Failed);
    } else if (offer->MovesAddedByAd() > 0) {
        session->BallQueue().ModifyBallsLeft(offer->MovesAddedByAd(), false);
        session->SetState(LevelSessionState::Playing);
    } else {
        ++(offer->IsSpecialContinue() ? session->Stats().BoosterContinueSpecial : session->Stats().BoosterContinue);
        co_yield UseBoughtBooster(InventoryItem::BoosterExtraMoves);
        if (!offer->SpecialContinueExtraBooster().IsAbsent())
            co_yield UseBoughtBooster(offer->SpecialContinueExtraBooster());
    }
}
