#include "lobby/level/LevelObjectiveView.h"

#include "ads/RewardedVideoButton.h"
#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/PresentPlayer.h"
#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "levelplay/screen/GameView.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/UIViewManager.h"

namespace {

constexpr const char* shopItem = "ShopItemFreebie";
// Set when the player has watched a video for a gift that wasn't given yet. If he closes the game before that, he gets
// the gift in his next level. The player's id is added to this name.
const std::string earnedKey = "LevelObjectiveFreeBeeEarned";
constexpr float shownFor = 5, shownAgainFor = 3;

}  // namespace

void LevelObjectiveView::Describe(Description<LevelObjectiveView>& type) {
    type.Extends<UIView>()
        .Field("slideIn", &LevelObjectiveView::slideIn)
        .Field("amountLabel", &LevelObjectiveView::amountLabel)
        .Field("freeBoostPivot", &LevelObjectiveView::freeBoostPivot)
        .Field("freeBoostButtonAd", &LevelObjectiveView::freeBoostButtonAd)
        .Field("freeBoostButtonWithCoins", &LevelObjectiveView::freeBoostButtonWithCoins)
        .Field("goalBar", &LevelObjectiveView::goalBar)
        .Field("saveKittensGoalObjective", &LevelObjectiveView::saveKittensGoalObjective)
        .Field("goalLabel", &LevelObjectiveView::goalLabel)
        .Field("rewardedVideoPlacement", &LevelObjectiveView::rewardedVideoPlacement);
    type.Message("OnWatchAdButtonClick", &LevelObjectiveView::OnWatchAdButtonClick)
        .Message("OnBuyButtonClick", &LevelObjectiveView::OnBuyButtonClick)
        .Message("DismissClicked", &LevelObjectiveView::DismissClicked);
}

Routine LevelObjectiveView::Show(Handle<GameView> screen, EnumeratorResult<ObjectiveResult> result) {
    const auto view = UIViewManager::Instance().ShowView<LevelObjectiveView>(screen->SharedSession());
    co_yield view.WaitForClose();
    // If something else closes the view, the player gets no gift.
    const auto* closing = std::any_cast<ObjectiveResult>(&view.ClosingResult());
    result.value = closing ? *closing : ObjectiveResult::NoFreeBeeObtained;
}

// ---- What it says

void LevelObjectiveView::ViewLoad(const ViewParameters&) {
    if (const auto* given = Parameter<std::shared_ptr<LevelSession>>(0)) session = *given;
    offers = ManagerRepository::Find<LevelOfferServices>();
    if (session) amountLabel->SetText("x " + std::to_string(session->TotalGoalAmount()));
    if (offers) {
        offers->videos->RequestVideo();
        videoButtonFiber->Start(ReflectVideos());
    }
    goalLabel->SetText((session ? session->Level() : LevelProxy::Invalid).Goal("Save the Kittens!"));
    if (session && session->IsEndlessLevel()) ShowEndlessGoal();
    gotFreeBee = session && session->Services().steps.gift && !WaitingGift().empty();
    ShowOffer();
    animFiber->Start(WaitForUserInputAndAnimateOffScreen(shownFor));
}

void LevelObjectiveView::ShowEndlessGoal() {
    saveKittensGoalObjective->SetActive(false);
    goalLabel->SetText(L::Get("See how far you can get!"));
    auto& text = goalLabel->Owner().Need<UIElement>();
    text.Owner().SetLocalPosition({0, 0, text.Owner().LocalPosition().z});
    goalBar->SetSizeAndDoLayout({goalBar->Size().x, 2 * text.Size().y});
}

void LevelObjectiveView::ViewWillAppear() {
    SoundDatabase::Instance().showObjective.Play();
    slideIn->SetActive(true);
}

// Offers a gift, if it can be given. Without videos there is no button for them. When there is no offer, the player can
// begin behind the view.
void LevelObjectiveView::ShowOffer() {
    const bool isOffered = offers && session && session->Services().steps.gift && !gotFreeBee &&
                           offers->videos->MeetsRequirements(rewardedVideoPlacement);
    freeBoostPivot->SetActive(isOffered);
    blockOtherViews = isOffered;
    if (!isOffered) return;
    const auto item = offers->shop->GetShopItem(ShopItemIdentifier(shopItem));
    freeBoostButtonWithCoins->GetInstance<ButtonWithTitle>()->SetTitle(std::to_string(item ? item->CurrencyPrice : 0) +
                                                                       " [C]");
    auto* const adButton = freeBoostButtonAd->GetInstance<ButtonWithSpinner>();  // null where its file is damaged
    if (adButton) adButton->SetPrimaryTitle(L::Get("Watch Ad"));
    if (adButton && offers->videos->IsPlacementEnabled(rewardedVideoPlacement)) return;
    freeBoostButtonAd->Owner().SetActive(false);
    const vec3 place = freeBoostButtonWithCoins->Owner().LocalPosition();
    freeBoostButtonWithCoins->Owner().SetLocalPosition({0, place.y, place.z});
}

std::string LevelObjectiveView::Player() const { return offers && offers->player ? offers->player->Id() : ""; }

// The name under which a gift waits for this player. One that was earned before anybody signed in also belongs to him.
std::string LevelObjectiveView::WaitingGift() const {
    for (const std::string& key : {earnedKey + Player(), earnedKey}) {
        if (VantrelPlayerPrefs::GetBool(key)) return key;
    }
    return "";
}

// ---- How it goes

void LevelObjectiveView::Disabled() {
    animFiber->Terminate();
    videoButtonFiber->Terminate();
}

Routine LevelObjectiveView::WaitForUserInputAndAnimateOffScreen(float timeout) {
    userInputBlocked = false;
    while (timeout > 0 && !didDismiss) {
        if (!isTimerPaused) timeout -= Time::Delta();
        didDismiss |= !blockOtherViews && Input::WentDown(0) && !UIViewManager::Instance().IsCovered(this);
        co_yield NextFrame{};
    }
    userInputBlocked = true;
    if (gotFreeBee && !wasBought) VantrelPlayerPrefs::DeleteKey(WaitingGift());
    Close(!gotFreeBee ? ObjectiveResult::NoFreeBeeObtained
          : wasBought ? ObjectiveResult::FreebieBought
                      : ObjectiveResult::FreebieFromAd);
}

// ---- The offer

Routine LevelObjectiveView::ReflectVideos() {
    const Handle<ButtonWithSpinner> button = freeBoostButtonAd->GetInstance<ButtonWithSpinner>();
    while (button) {
        ReflectVideo(*button, *offers->videos, rewardedVideoPlacement);
        co_yield NextFrame{};
    }
}

void LevelObjectiveView::OnWatchAdButtonClick() {
    if (!userInputBlocked) animFiber->Start(ShowVideo());
}
void LevelObjectiveView::OnBuyButtonClick() {
    if (!userInputBlocked) animFiber->Start(Buy());
}

Routine LevelObjectiveView::ShowVideo() {
    userInputBlocked = true;
    if (offers->videos->CanShowRewardedVideo(rewardedVideoPlacement)) {
        co_yield offers->videos->ShowRewardedVideo({rewardedVideoPlacement, "FreeBee", 1},
                                                   [view = Handle(this), key = earnedKey + Player()](bool isCompleted) {
                                                       if (isCompleted) VantrelPlayerPrefs::SetBool(key, true);
                                                       if (view) view->gotFreeBee |= isCompleted;
                                                   });
    }
    if (!gotFreeBee) offers->videos->RequestVideo();  // he can choose again
    if (gotFreeBee && session->Services().gameEvents)
        session->Services().gameEvents->Emit(GameEventType::WatchedAdForReward);
    co_yield WaitForUserInputAndAnimateOffScreen(gotFreeBee ? 0 : shownAgainFor);
}

Routine LevelObjectiveView::Buy() {
    userInputBlocked = true;
    const auto hasAnswered = std::make_shared<bool>(false);
    offers->SpendCoins(
        ShopItemIdentifier(shopItem), freeBoostButtonWithCoins->GetInstance(),
        [view = Handle(this), hasAnswered](bool isBought) {
            *hasAnswered = true;
            if (view) view->gotFreeBee = view->wasBought = isBought;
        },
        [view = Handle(this)] { return !view || view->IsClosing(); });
    while (!*hasAnswered) co_yield NextFrame{};
    co_yield WaitForUserInputAndAnimateOffScreen(gotFreeBee ? 0 : shownAgainFor);
}
