#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "base/Event.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "platform/Configuration.h"
#include "runtime/Routine.h"
#include "shop/IPurchaseFlow.h"
#include "shop/ShopItem.h"

struct PiggyBankConfig {
    bool Enabled = false;
    int LevelRequired = 0;  // the level at which players get one
    int CoinsPerLevel = 0, CoinsPerBooster = 0, CoinsRequiredForPaidOpening = 0;
    int InitialCapacity = 0, CapacityIncrease = 0, MaximumCapacity = 0;
    int InitialInterval = 0, Interval = 0;  // levels until it opens for free: the first time, and afterwards
    std::vector<ItemAmount> OfferItems;     // beside more room for coins

    static void Describe(Description<PiggyBankConfig>& type);
};

struct PiggyBankPersistableState {
    int StartingLevel = -1;  // the player's level when the bank came; above 0 once it has
    int FreeOpenLevel = -1;  // the level at which it could last be opened for free; -1 before the first time
    int Capacity = 0;        // 0 until the player has paid for more room
    int Ordered = 0;         // coins that were in it when the store was last asked to open it
    bool TutorialShown = false, UnlockVisualsHandled = false;

    void MergeFromOther(const PiggyBankPersistableState& newest, const PiggyBankPersistableState* last);
    void LeavePaid() { Capacity = Ordered = 0; }
    void KeepPaid(const PiggyBankPersistableState& former) {
        Capacity = std::max(Capacity, former.Capacity);
        Ordered = former.Ordered;
    }
    static void Describe(Description<PiggyBankPersistableState>& type);
};

// What the piggy bank hears and asks of the game around it.
class IPiggyBankProvider {
public:
    virtual ~IPiggyBankProvider() = default;
    Event<> LevelPlayed;  // to its end, won or lost
    Event<> InGameBoosterUsed;
    Event<ShopItemIdentifier> Bought;  // raised in the step in which it was paid, which may be long after Buy

    virtual std::string GetFormattedPrice(ShopItemIdentifier item) const = 0;  // "-" when there is no price
    virtual Routine Buy(ShopItemIdentifier item, EnumeratorResult<InAppPurchase::PurchaseStatus> status) const = 0;
};

struct PiggyBankServices {
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IPiggyBankProvider> provider;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IAnalytics> analytics;
};

// Coins gather in a pig of glass while the player plays. Every few levels it opens for free. If he doesn't want to
// wait, he can pay, and then gets a larger one. The state follows from the coins and from how far the player has come,
// so another device or another configuration may change it at any time.
class PiggyBankManager final : public std::enable_shared_from_this<PiggyBankManager> {
public:
    enum class PiggyBankState : int { Inactive = 0, Tutorial = 1, Locked = 2, FreeOpening = 3, PaidOpening = 4 };

    explicit PiggyBankManager(PiggyBankServices services);

    Event<> ContentUpdated;  // its coins, or the room for them
    // Both are raised when the player has just got the content of the bank or of the offer, even if he paid for it long
    // before.
    Event<int> Opened;  // with the number of coins
    Event<> OfferGiven;

    PiggyBankState GetCurrentState() const;
    bool IsFeatureStarted() const { return Config()->Enabled && State().StartingLevel > 0; }
    bool IsActive() const { return IsFeatureStarted() && State().TutorialShown; }
    int GetNextFreeOpenLevelHumanNumber() const;
    bool IsLevelOpen(int humanNumber) const {  // to players at all
        return humanNumber <= services.progression->MaxAvailableLevelHumanNumber();
    }
    int CollectedCoins() const { return services.inventory->GetAmount(InventoryItem::PiggyBankCoin); }
    int Capacity() const { return std::max(State().Capacity, Config()->InitialCapacity); }
    // The additional room that the next purchase brings, while the bank can still grow.
    int AvailableCapacityIncrease() const;
    float Progress() const;  // how full it is, from 0 to 1
    std::shared_ptr<const PiggyBankConfig> Config() const { return config.Get(); }
    std::string GetFormattedPrice(ShopItemIdentifier item) const { return services.provider->GetFormattedPrice(item); }

    void AddCoins(int amount);  // what doesn't fit is lost
    // Gives the player the content of the bank. The caller must have checked that it may be opened.
    void ClaimContent(bool paid);
    void TutorialShown();
    bool HasHandledUnlockVisuals() const { return State().UnlockVisualsHandled; }
    void UnlockVisualsHandled();

    // Buys PiggyBankOpen or PiggyBankOffer. `done` is always called, and in the step in which the content is given.
    void Purchase(ShopItemIdentifier item, std::function<void(InAppPurchase::PurchaseStatus)> done);
    // Gives the content of one of these two items. Does nothing for others.
    void HandleIAPSuccess(ShopItemIdentifier item);

    // Each of these routines shows its screen, and ends when it has closed.
    Routine RunPiggyBankViewController();
    Routine RunPiggyBankTutorialViewController();
    Routine RunPiggyBankOfferViewController();  // ends at once when there is nothing to offer

private:
    Routine Buy(ShopItemIdentifier item, std::function<void(InAppPurchase::PurchaseStatus)> done);
    PiggyBankPersistableState& State() const { return services.settings->GetSettings<PiggyBankPersistableState>(); }
    int FarthestLevel() const { return services.progression->GetFarthestUnlockedLevelHumanNumber(); }
    void TryStart();
    void IncreaseCapacity() { State().Capacity = Capacity() + AvailableCapacityIncrease(); }
    void Give(const std::vector<ItemAmount>& items, const std::string& cause, bool paid);

    PiggyBankServices services;
    ConfigGetter<PiggyBankConfig> config;
    std::vector<Subscription> subscriptions;
};
