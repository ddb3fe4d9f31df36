#include "lobby/LivesViews.h"

#include "accounts/AskFriends.h"
#include "accounts/SendLivesAtStartManager.h"
#include "ads/RewardedVideoButton.h"
#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/ILivesManager.h"
#include "inventory/InventoryManager.h"
#include "lobby/Tournament.h"
#include "lobby/offers/LevelOffers.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "shop/ButtonPurchase.h"
#include "shop/IShopManager.h"
#include "ui/AnimatedButton.h"
#include "ui/HeldInput.h"

namespace {

const AdGroupContext placement = "OutOfLives";

// Lets hearts fly from a place to the bar. The player can't tap meanwhile.
Routine FlyHearts(Handle<LivesOverlay> bar, vec3 from, int count) {
    const HeldInput held;
    if (bar && count > 0) bar->GiveLife(from - vec3(0, 0, 10), count, 1);
    while (bar && bar->heartAnimator->IsAnimating()) co_yield NextFrame{};
}

Routine FlyHeartsAndClose(Handle<UIView> view, Handle<LivesOverlay> bar, vec3 from, int count, int result) {
    co_yield FlyHearts(bar, from, count);
    if (view) view->Close(result);
}

}  // namespace

// ---- What they share

void LivesView::Describe(Description<LivesView>& type) {
    type.Extends<UIView>()
        .Field("timerLabel", &LivesView::timerLabel)
        .Field("timerPivot", &LivesView::timerPivot)
        .Field("allThere", &LivesView::allThere)
        .Field("hearts", &LivesView::hearts)
        .Field("askFriendsButton", &LivesView::askFriendsButton);
    type.Message("ButtonCloseClicked", &UIView::CloseWith<0>)
        .Message("ButtonAskFriendsClicked", &LivesView::ButtonAskFriendsClicked);
}

int LivesView::Lives() const { return InventoryManager::Exists() ? InventoryManager::Instance().GetAmount(Life()) : 0; }

int LivesView::MostLives() const {
    if (isTournament) {
        const auto tournament = ManagerRepository::Find<ITournament>();
        return tournament ? tournament->LifeRegenerationMaxCount() : Lives();
    }
    const auto lives = ManagerRepository::Find<ILivesManager>();
    return lives ? lives->LifeRegenerationMaxCount() : Lives();
}

void LivesView::ViewLoad(const ViewParameters&) {
    isTournament = Parameter<bool>(0) && *Parameter<bool>(0);
    askFriendsButton->SetActive(AskFriends::IsAvailable());
}

void LivesView::ButtonAskFriendsClicked() {
    FiberCtrl::Pool().Run(
        AskFriends::Open(isTournament ? AskFriends::Purpose::TournamentLife : AskFriends::Purpose::Life, true));
}

void LivesView::ViewWillAppear() {
    livesOverlay = ObtainOverlay<LivesOverlay>();
    if (livesOverlay) livesOverlay->ChangeLivesType(Life());
}
void LivesView::ViewGotFocus() {
    if (livesOverlay) livesOverlay->OnLifeButtonClicked = [this] { Close(0); };
}
void LivesView::ViewLostFocus() {
    if (livesOverlay) livesOverlay->OnLifeButtonClicked = {};
}

void LivesView::Update() {
    const int seconds = ManagerRepository::Has<ILivesManager>()
                            ? ManagerRepository::Get<ILivesManager>()->GetRegenerationTimeLeft(Life())
                            : 0;
    timerPivot->SetActive(seconds > 0);
    if (allThere) allThere->SetActive(seconds <= 0);
    timerLabel->SetText(fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60));
    hearts->Show(Lives(), MostLives(), isTournament);
}

// ---- None left

void NoMoreLivesView::Describe(Description<NoMoreLivesView>& type) {
    type.Extends<LivesView>()
        .Field("title", &NoMoreLivesView::title)
        .Field("cat", &NoMoreLivesView::cat)
        .Field("buyButton", &NoMoreLivesView::buyButton)
        .Field("watchVideoButton", &NoMoreLivesView::watchVideoButton)
        .Message("BuyLives", &NoMoreLivesView::BuyLives)
        .Message("WatchVideoGetFreeLives", &NoMoreLivesView::WatchVideoGetFreeLives);
}

void NoMoreLivesView::ViewLoad(const ViewParameters& parameters) {
    LivesView::ViewLoad(parameters);
    hasLives = Lives() > 0;  // only true when the view is shown by itself, as a sample
    if (ManagerRepository::Has<LevelOfferServices>()) videos = ManagerRepository::Get<LevelOfferServices>()->videos;
    if (videos && !videos->IsPlacementEnabled(placement)) videos = nullptr;
    watchVideoButton->Owner().SetActive(videos != nullptr);
    if (videos) videos->RequestVideo();
    if (!ManagerRepository::Has<IShopManager>()) return;
    const auto item = ManagerRepository::Get<IShopManager>()->GetShopItem(ShopItemIdentifier::ExtraLives);
    if (item) buyButton->GetInstance<ButtonPurchase>()->SetPrice(item->CurrencyPrice);
}

void NoMoreLivesView::Update() {
    LivesView::Update();
    if (Lives() > 0 && !std::exchange(hasLives, true)) {  // lives have just come
        title->SetText(L::Get("Back in play!"));
        cat->SetOverride("AnimationName", "Happy");
        if (auto* button = buyButton->GetInstance<ButtonPurchase>()) {
            button->SetTitle(L::Get("Continue"));
            button->SetPrice(0);
        }
    }
    auto* const button = watchVideoButton->GetInstance<ButtonWithSpinner>();  // null where its file is damaged
    if (videos && button) ReflectVideo(*button, *videos, placement);
}

void NoMoreLivesView::WatchVideoGetFreeLives() {
    if (videos && !std::exchange(isWatching, true)) FiberCtrl::Pool().Run(WatchVideo(this, videos));
}

// The player gets a life for the video, even if the view was closed meanwhile.
Routine NoMoreLivesView::WatchVideo(Handle<NoMoreLivesView> view, std::shared_ptr<IRewardedVideoPresenter> videos) {
    const EnumeratorResult<bool> wasWatched;
    const InventoryItem life = view->Life();
    co_yield videos->ShowRewardedVideo({placement, life.Text(), 1}, [view, wasWatched, life](bool isCompleted) {
        wasWatched.value = isCompleted;
        if (!isCompleted) return;
        if (view && view->livesOverlay) view->livesOverlay->lifeBar->PauseRefreshing(true);
        InventoryManager::Instance().Add(life, 1, "WatchedVideo");
    });
    if (view) view->isWatching = false;
    if (!wasWatched)
        videos->RequestVideo();
    else if (view)
        co_yield FlyHeartsAndClose(view, view->livesOverlay, view->watchVideoButton->Owner().Position(), 1, 1);
}

bool NoMoreLivesView::IsTooLate() const {
    const auto tournament = isTournament ? ManagerRepository::Find<ITournament>() : nullptr;
    return tournament && !tournament->IsActive();
}

void NoMoreLivesView::BuyLives() {
    if (isBuying) return;
    if (hasLives) return Close(1);     // one has come meanwhile, and the button says so
    if (IsTooLate()) return Close(0);  // the map tells him
    isBuying = true;
    const int before = Lives();
    const Handle<NoMoreLivesView> self(this);
    const auto shop = ManagerRepository::Get<IShopManager>();
    // The bar waits for the hearts only once they are paid for. While he still gets coins, a life may come back.
    paid = shop->ShopItemBought.Subscribe([this](const ShopItem& item) {
        if (livesOverlay && item.Type == ShopItemIdentifier::ExtraLives.Text())
            livesOverlay->lifeBar->PauseRefreshing(true);
    });
    shop->TrySpendCoins(
        ShopItemIdentifier::ExtraLives, &buyButton->Owner(),
        [self, before](bool isBought) {
            if (!self) return;
            if (isBought)
                return FiberCtrl::Pool().Run(FlyHeartsAndClose(
                    self, self->livesOverlay, self->buyButton->Owner().Position(), self->Lives() - before, 1));
            self->Close(self->Lives() > 0 ? 1 : 0);  // a life may have come back by itself meanwhile
        },
        [self] { return !self || self->IsClosing() || self->Lives() > 0 || self->IsTooLate(); });
}

// ---- Some left

void GetMoreLivesView::Describe(Description<GetMoreLivesView>& type) {
    type.Extends<LivesView>()
        .Field("sendLivesButton", &GetMoreLivesView::sendLivesButton)
        .Message("SendLivesClicked", &GetMoreLivesView::SendLivesClicked);
}

void GetMoreLivesView::ViewLoad(const ViewParameters& parameters) {
    LivesView::ViewLoad(parameters);
    Update();  // so that all buttons are there when the view comes in
}

void GetMoreLivesView::Update() {
    LivesView::Update();
    const auto timer = ManagerRepository::Find<SendLivesAtStartManager>();
    const bool isOffered = timer && !isTournament && ManagerRepository::Get<IAccount>()->IsUserLoggedIn();
    sendLivesButton->Owner().SetActive(isOffered);
    auto* button = sendLivesButton->GetInstance<ButtonWithTitle>();
    if (!isOffered || !button) return;
    const bool canSend = timer->CanShowSendLivesAtStart();
    const int seconds = std::max(0, static_cast<int>(timer->GetTimeToNextSendLives().TotalSeconds()));
    const std::string title = canSend
                                  ? L::Get("Send lives")
                                  : fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
    if (button->Title() != title) button->SetTitle(title);  // a new title ends the button's motion
    button->SetBackground(canSend ? "button-blue" : "button-grey");
    if (button->IsDisabled() == canSend) button->SetDisabled(!canSend);
}

void GetMoreLivesView::SendLivesClicked() {
    FiberCtrl::Pool().Run(AskFriends::Open(AskFriends::Purpose::GiftLives, false));
}

// ---- Some were given

void ReceivedLivesView::Describe(Description<ReceivedLivesView>& type) {
    type.Extends<UIView>()
        .Field("LifeAnimationStartPivot", &ReceivedLivesView::LifeAnimationStartPivot)
        .Field("label", &ReceivedLivesView::label)
        .Message("ClaimClicked", &ReceivedLivesView::ClaimClicked);
}

void ReceivedLivesView::ViewLoad(const ViewParameters&) {
    numLives = Parameter<int>(0) ? *Parameter<int>(0) : 0;
    label->SetText(Text::Fill(L::Get("You have received {0} {0|life|lives}!"), {std::to_string(numLives)}));
}

void ReceivedLivesView::ClaimClicked() {
    if (std::exchange(isClaimed, true)) return;
    FiberCtrl::Pool().Run(
        FlyHeartsAndClose(this, ObtainOverlay<LivesOverlay>(), LifeAnimationStartPivot->Position(), numLives, 0));
}
