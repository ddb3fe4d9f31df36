#include "liveops/offers/PiggyBankManager.h"

#include <algorithm>

#include "inventory/IInventoryManager.h"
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
        .Json("cc", &State::CollectedCoins)
        .Json("ca", &State::Capacity)
        .Json("op", &State::Openings)
        .Json("lc", &State::LastContent)
        .Json("or", &State::Ordered)
        .Json("ts", &State::TutorialShown)
        .Json("lu", &State::UnlockVisualsHandled);
}

// What each has gathered since they last met counts, and what was opened on one of them is gone.
void PiggyBankPersistableState::MergeFromOther(const PiggyBankPersistableState& newest,
                                               const PiggyBankPersistableState* last) {
    const PiggyBankPersistableState known = last ? *last : PiggyBankPersistableState();
    const bool isOpenedHere = Openings > known.Openings, isOpenedThere = newest.Openings > known.Openings;
    Capacity = std::max(Capacity, newest.Capacity);
    if (last) {
        int coins = isOpenedHere || isOpenedThere ? 0 : known.CollectedCoins;
        coins += CollectedCoins - (isOpenedHere ? 0 : known.CollectedCoins);
        coins += newest.CollectedCoins - (isOpenedThere ? 0 : known.CollectedCoins);
        // Both gave the coins of this device's last opening back, with those that nobody else had.
        if (isOpenedHere && isOpenedThere && LastContent > 0 && newest.LastContent > 0)
            coins += std::max(LastContent - known.CollectedCoins, 0);
        CollectedCoins = std::clamp(coins, 0, std::max(Capacity, 0));
    } else if (FreeOpenLevel == newest.FreeOpenLevel) {
        CollectedCoins = std::max(CollectedCoins, newest.CollectedCoins);
    } else if (FreeOpenLevel < newest.FreeOpenLevel) {
        CollectedCoins = newest.CollectedCoins;
    }
    StartingLevel = std::max(StartingLevel, newest.StartingLevel);
    FreeOpenLevel = std::max(FreeOpenLevel, newest.FreeOpenLevel);
    Openings = std::max(Openings, newest.Openings);
    if (isOpenedThere) LastContent = newest.LastContent;
    Ordered = std::max(Ordered, newest.Ordered);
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
    if (State().Capacity < Config()->InitialCapacity) {
        State().Capacity = Config()->InitialCapacity;
        services.settings->SaveLocalSettings();
    }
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

// Counted from the level at which it was to open last, and not from where the player did it.
int PiggyBankManager::GetNextFreeOpenLevelHumanNumber() const {
    const PiggyBankPersistableState& state = State();
    return state.FreeOpenLevel < 0 ? state.StartingLevel + Config()->InitialInterval
                                   : state.FreeOpenLevel + Config()->Interval;
}

int PiggyBankManager::AvailableCapacityIncrease() const {
    return std::max(std::min(Config()->CapacityIncrease, Config()->MaximumCapacity - Capacity()), 0);
}

bool PiggyBankManager::ShouldOfferMore() const {
    return IsActive() && !hasOffered && CollectedCoins() >= Capacity() && AvailableCapacityIncrease() > 0;
}

float PiggyBankManager::Progress() const {
    return Capacity() > 0 ? static_cast<float>(CollectedCoins()) / static_cast<float>(Capacity()) : 0;
}

// ---- Coins in and out

void PiggyBankManager::AddCoins(int amount) {
    if (!IsActive()) return;
    State().CollectedCoins = std::clamp(CollectedCoins() + amount, 0, std::max(Capacity(), 0));
    services.settings->SaveLocalSettings();
    ContentUpdated.Raise();
}

// The coins leave the bank and reach the player in one save, so that no file has them twice or not at all.
void PiggyBankManager::ClaimContent(bool paid) {
    PiggyBankPersistableState& state = State();
    const int content = paid ? std::max(state.CollectedCoins, state.Ordered) : state.CollectedCoins;
    if (paid) {
        services.analytics->LogEvent(PiggyBankContentPurchasedEvent{{{}, content, state.Capacity}});
        IncreaseCapacity();
    } else {
        services.analytics->LogEvent(PiggyBankContentClaimedEvent{{{}, content, state.Capacity}});
        state.FreeOpenLevel = GetNextFreeOpenLevelHumanNumber();
    }
    state.CollectedCoins = 0;
    if (paid) state.Ordered = 0;
    state.LastContent = paid ? 0 : content;
    // Two devices may open the same for free.
    if (!paid) services.inventory->NotePresent(fmt::format("piggy/{}", state.Openings), {{InventoryItem::Coin, content}});
    ++state.Openings;
    hasOffered = false;
    state.UnlockVisualsHandled = false;
    Give({{InventoryItem::Coin, content}}, "PiggyBank", paid);
    Opened.Raise(content);
}

void PiggyBankManager::IncreaseCapacity() {
    State().Capacity = std::min(Capacity() + Config()->CapacityIncrease, Config()->MaximumCapacity);
}

void PiggyBankManager::Give(const std::vector<ItemAmount>& items, const std::string& cause, bool paid) {
    // The inventory knows by a transaction what was paid for. Which one it was, a late payment doesn't tell.
    services.inventory->Add(items, cause, {}, paid ? std::optional<std::string>("") : std::nullopt);
    services.settings->SaveLocalSettings();
    ContentUpdated.Raise();
}

// ---- Purchases

// On a fiber of its own: what was paid for is given whatever becomes of the screen that asked.
void PiggyBankManager::Purchase(ShopItemIdentifier item, std::function<void(PurchaseStatus)> done) {
    FiberCtrl::Pool().Run(Buy(std::move(item), std::move(done)), true);
}

Routine PiggyBankManager::Buy(ShopItemIdentifier item, std::function<void(PurchaseStatus)> done) {
    const auto self = shared_from_this();
    const EnumeratorResult<PurchaseStatus> status;
    if (item == ShopItemIdentifier::PiggyBankOpen) State().Ordered = CollectedCoins(), services.settings->SaveLocalSettings();
    co_yield services.provider->Buy(item, status);
    if (status.value == PurchaseStatus::Cancelled) State().Ordered = 0;
    done(status);
}

void PiggyBankManager::HandleIAPSuccess(ShopItemIdentifier item) {
    if (item == ShopItemIdentifier::PiggyBankOpen) {
        ClaimContent(true);
    } else if (item == ShopItemIdentifier::PiggyBankOffer) {
        IncreaseCapacity();
        Give(Config()->OfferItems, "PiggyBankOffer", true);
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
    hasOffered = true;
    if (AvailableCapacityIncrease() > 0) co_yield std::make_shared<PiggyBankOfferViewController>(shared_from_this());
}
