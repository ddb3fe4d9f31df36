#include "lobby/offers/OutOfMoves.h"

#include "ads/RewardedVideoButton.h"
#include "base/Text.h"
#include "boot/GameEventManager.h"
#include "engine/assets/Resources.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/flow/UnusedBoostersQuerier.h"
#include "platform/Configuration.h"
#include "platform/L.h"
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

// ---- The offer

Routine OutOfMovesViewController::ShowView() {
    auto& view = Resources::Clone("LevelPlaying/OutOfMovesView").Need<OutOfMovesView>();
    UIViewManager::Instance().ShowViewInstance(view);
    SetContinue(view);
    if (session->IsEndlessLevel()) view.CountRows();
    view.SetGoalsLeft(
        session->IsEndlessLevel()
            ? Text::Fill(L::Get("{0} rows"), {std::to_string(session->Turn().Board().GetNumberOfRowsClearedByPlayer())})
            : std::to_string(session->LevelGoalPiecesCollected()) + "/" + std::to_string(session->TotalGoalAmount()));

    // If the player buys such boosters elsewhere meanwhile, he can use one of them to go on.
    const Subscription bought =
        services.shop->ShopItemBought.Subscribe([this, shown = Handle(&view)](const ShopItem& item) {
            if (shown && !IsClosed() && item.Amount(InventoryItem::BoosterExtraMoves) > 0) SetContinue(*shown);
        });
    const auto videoOffer = Fiber::Run(OfferVideo(&view));
    co_yield OnExit{[videoOffer, video = video] {
        videoOffer->Terminate();
        video->Terminate();
    }};
    co_yield Decide(&view);
}

void OutOfMovesViewController::SetContinue(OutOfMovesView& view) {
    const int boosters = services.inventory->GetAmount(InventoryItem::BoosterExtraMoves);
    const InventoryItem found = FindExtraBooster();
    isSpecialContinue = boosters == 0 && !found.IsAbsent() && IsSpecialContinueAvailable();
    extraBooster = isSpecialContinue ? found : InventoryItem::None;
    view.SetSpecialContinuePivot(isSpecialContinue);
    view.SetDescriptionText(
        boosters > 0 ? Text::Fill(L::Get("{0} {0|booster|boosters} with extra bubbles on board. Use {0|it|one}!"),
                                  {L::FormatNumber(boosters)})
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

// ---- Balls for a video

Routine OutOfMovesViewController::OfferVideo(Handle<OutOfMovesView> view) {
    const auto [balls, attemptsRequired] = services.configuration->GetConfig<RewardedAdConfig>()->OOMPlacement;
    const bool isAvailable = balls > 0 && services.videos->IsPlacementEnabled(outOfMoves) &&
                             session->GetContinuousFailsForThisLevel() >= attemptsRequired - 1;
    view->SetAdsButtonVisibility(isAvailable);
    if (!isAvailable || !view->AdButton()) co_return;
    services.videos->RequestVideo();
    view->AdButton()->SetPrimaryTitle(L::Get("Free Moves [A]"));
    view->SetAdsNumberOfMoves("+" + std::to_string(balls));
    const Subscription watching = view->WatchAdButtonClicked.Subscribe([this, balls] {
        if (MayChoose()) video->Start(WatchVideo(balls));
    });
    while (view) {
        if (MayChoose()) ReflectVideo(*view->AdButton(), *services.videos, outOfMoves);
        co_yield FiberHelper::Wait(0.1f);
    }
}

// The level goes on when nothing covers it any more.
Routine OutOfMovesViewController::WatchVideo(int balls) {
    const EnumeratorResult<bool> wasWatched;
    co_yield services.videos->ShowRewardedVideo({outOfMoves, "Continue", 10},
                                                [wasWatched](bool isCompleted) { wasWatched.value = isCompleted; });
    if (wasWatched) {
        movesAddedByAd = balls;
        KeepPlaying();
    } else {
        services.videos->RequestVideo();
    }
}

// ---- What follows

Routine OutOfMovesFlow::Offer() {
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
