#include "liveops/offers/PiggyBankManager.h"

#include <algorithm>

#include "liveops/offers/piggybank/PiggyBankEvents.h"
#include "liveops/offers/piggybank/PiggyBankViewControllers.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIViewManager.h"

using InAppPurchase::PurchaseStatus;

// ---- What it keeps

void PiggyBankConfig::Describe(Description<PiggyBankConfig>& type) {
    using Config = PiggyBankConfig;
    type.With(ConfigProvider{"PiggyBankConfig"})
        .Json("Enabled", &Config::Enabled)
        .Json("LevelRequired", &Config::LevelRequired)
        .Json("CoinsPerLevel", &Config::CoinsPerLevel)
        .Json("CoinsPerBooster", &Config::CoinsPerBooster)
        .Json("CoinsRequiredForPaidOpening", &Config::CoinsRequiredForPaidOpening)
        .Json("InitialCapacity", &Config::InitialCapacity)
        .Json("CapacityIncrease", &Config::CapacityIncrease)
        .Json("MaximumCapacity", &Config::MaximumCapacity)
        .Json("InitialInterval", &Config::InitialInterval)
        .Json("Interval", &Config::Interval)
        .Json("OfferItems", &Config::OfferItems);
}

void PiggyBankPersistableState::Describe(Description<PiggyBankPersistableState>& type) {
    using State = PiggyBankPersistableState;
    type.With(PrivateSettings<State>("pb"))
        .Json("sl", &State::StartingLevel)
        .Json("nf", &State::FreeOpenLevel)
        .Json("ca", &State::Capacity)
        .Json("or", &State::Ordered)
        .Json("ts", &State::TutorialShown)
        .Json("lu", &State::UnlockVisualsHandled);
}

void PiggyBankPersistableState::MergeFromOther(const PiggyBankPersistableState& newest,
                                               const PiggyBankPersistableState* last) {
    StartingLevel = std::max(StartingLevel, newest.StartingLevel);
    FreeOpenLevel = std::max(FreeOpenLevel, newest.FreeOpenLevel);
    Capacity = std::max(Capacity, newest.Capacity);
    if (Ordered == (last ? last->Ordered : 0)) Ordered = newest.Ordered;
    TutorialShown |= newest.TutorialShown;
    UnlockVisualsHandled |= newest.UnlockVisualsHandled;
}

// ---- Its beginning

PiggyBankManager::PiggyBankManager(PiggyBankServices servicesToUse)
    : services(std::move(servicesToUse)), config(services.configuration) {
    subscriptions.push_back(services.provider->LevelPlayed.Subscribe([this] { AddCoins(Config()->CoinsPerLevel); }));
    subscriptions.push_back(
        services.provider->InGameBoosterUsed.Subscribe([this] { AddCoins(Config()->CoinsPerBooster); }));
    subscriptions.push_back(
        services.provider->Bought.Subscribe([this](ShopItemIdentifier item) { HandleIAPSuccess(item); }));
    // Another device of the player may have filled it, or opened it.
    subscriptions.push_back(services.settings->settingsSynced.Subscribe([this] { ContentUpdated.Raise(); }));
    // Until the player has been told of it, the levels to its first opening are counted anew.
    subscriptions.push_back(UIViewManager::Instance().onFadedToBlack.Subscribe([this] {
        if (Config()->Enabled && !IsActive()) TryStart();
    }));
    if (!IsFeatureStarted()) TryStart();
}

void PiggyBankManager::TryStart() {
    if (FarthestLevel() < Config()->LevelRequired) return;
    State().StartingLevel = FarthestLevel();
    services.settings->SaveLocalSettings();
}

void PiggyBankManager::TutorialShown() {
    State().TutorialShown = true;
    services.settings->SaveLocalSettings();
}

void PiggyBankManager::UnlockVisualsHandled() {
    State().UnlockVisualsHandled = true;
    services.settings->SaveLocalSettings();
}

// ---- What it is now

PiggyBankManager::PiggyBankState PiggyBankManager::GetCurrentState() const {
    if (!IsFeatureStarted()) return PiggyBankState::Inactive;
    if (!State().TutorialShown) return PiggyBankState::Tutorial;
    if (FarthestLevel() >= GetNextFreeOpenLevelHumanNumber()) return PiggyBankState::FreeOpening;
    return CollectedCoins() < Config()->CoinsRequiredForPaidOpening ? PiggyBankState::Locked
                                                                    : PiggyBankState::PaidOpening;
}

// The interval is counted from the level at which the bank could last be opened for free, and not from the one at which
// the player did so.
int PiggyBankManager::GetNextFreeOpenLevelHumanNumber() const {
    const PiggyBankPersistableState& state = State();
    return state.FreeOpenLevel < 0 ? state.StartingLevel + Config()->InitialInterval
                                   : state.FreeOpenLevel + Config()->Interval;
}

int PiggyBankManager::AvailableCapacityIncrease() const {
    return std::max(std::min(Config()->CapacityIncrease, Config()->MaximumCapacity - Capacity()), 0);
}

float PiggyBankManager::Progress() const {
    return Capacity() > 0 ? static_cast<float>(CollectedCoins()) / static_cast<float>(Capacity()) : 0;
}

// ---- Coins in and out

void PiggyBankManager::AddCoins(int amount) {
    if (!IsActive()) return;
    services.inventory->Add(InventoryItem::PiggyBankCoin,
                            std::clamp(amount, 0, std::max(Capacity() - CollectedCoins(), 0)), {});
    ContentUpdated.Raise();
}

// The coins leave the bank and reach the player in the same save, so no file has them twice or not at all. A player who
// has paid gets at least what he saw when he paid, even if the bank was opened for free meanwhile.
void PiggyBankManager::ClaimContent(bool paid) {
    PiggyBankPersistableState& state = State();
    const int inside = CollectedCoins(), content = paid ? std::max(inside, std::exchange(state.Ordered, 0)) : inside;
    const std::vector<ItemAmount> items{{InventoryItem::Coin, content}, {InventoryItem::PiggyBankCoin, -inside}};
    if (paid) {
        services.analytics->LogEvent(PiggyBankContentPurchasedEvent{{{}, content, Capacity()}});
        IncreaseCapacity();
    } else {
        services.analytics->LogEvent(PiggyBankContentClaimedEvent{{{}, content, Capacity()}});
        state.FreeOpenLevel = GetNextFreeOpenLevelHumanNumber();
    }
    services.inventory->Add(paid ? InventoryItem::PiggyBankPurchase : InventoryItem::PiggyBankGift, 1, {});
    state.UnlockVisualsHandled = false;
    Give(items, "PiggyBank", paid);
    Opened.Raise(content);
}

void PiggyBankManager::Give(const std::vector<ItemAmount>& items, const std::string& cause, bool paid) {
    // With a transaction id, the inventory counts the items as paid for. The id of a late payment isn't known, so it is
    // empty.
    services.inventory->Add(items, cause, {}, paid ? std::optional<std::string>("") : std::nullopt);
    services.settings->SaveLocalSettings();
    ContentUpdated.Raise();
}

// ---- Purchases

// The purchase runs on a fiber of its own, so that the player gets what he has paid for even if the screen is closed.
void PiggyBankManager::Purchase(ShopItemIdentifier item, std::function<void(PurchaseStatus)> done) {
    FiberCtrl::Pool().Run(Buy(std::move(item), std::move(done)), true);
}

Routine PiggyBankManager::Buy(ShopItemIdentifier item, std::function<void(PurchaseStatus)> done) {
    const EnumeratorResult<PurchaseStatus> status;
    const int earlier = State().Ordered, inside = CollectedCoins();
    if (item == ShopItemIdentifier::PiggyBankOpen) {
        State().Ordered = inside;
        services.settings->SaveLocalSettings();
    }
    co_yield services.provider->Buy(item, status);
    // The store refuses while an earlier order is still to be paid. That one keeps its worth.
    const bool isRefused = status == PurchaseStatus::Failed || status == PurchaseStatus::Cancelled;
    if (isRefused && earlier > 0 && State().Ordered == inside) {
        State().Ordered = earlier;
        services.settings->SaveLocalSettings();
    }
    done(status);
}

void PiggyBankManager::HandleIAPSuccess(ShopItemIdentifier item) {
    if (item == ShopItemIdentifier::PiggyBankOpen) {
        // After a new installation nobody knows what was in it, but it was enough to be sold.
        if (State().Ordered < 1) State().Ordered = Config()->CoinsRequiredForPaidOpening;
        ClaimContent(true);
    } else if (item == ShopItemIdentifier::PiggyBankOffer) {
        IncreaseCapacity();
        Give(ItemPackageExtensions::GetGifts(Config()->OfferItems), "PiggyBankOffer", true);
        OfferGiven.Raise();
    }
}

// ---- Its screens

Routine PiggyBankManager::RunPiggyBankViewController() {
    co_yield std::make_shared<PiggyBankViewController>(shared_from_this());
}

Routine PiggyBankManager::RunPiggyBankTutorialViewController() {
    co_yield std::make_shared<PiggyBankTutorialViewController>(shared_from_this());
    TutorialShown();
}

Routine PiggyBankManager::RunPiggyBankOfferViewController() {
    if (AvailableCapacityIncrease() > 0 && !ItemPackageExtensions::GetGifts(Config()->OfferItems).empty())
        co_yield std::make_shared<PiggyBankOfferViewController>(shared_from_this());
}
