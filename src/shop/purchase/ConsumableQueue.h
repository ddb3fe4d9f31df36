#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "shop/IGoogleIABWrapper.h"
#include "shop/purchase/User.h"

namespace InAppPurchase {

// The consumable purchases that the player still owns in the store. Until the store was told that one is used up, it
// doesn't sell that product again, and reports the purchase at each start. So this is how a purchase survives whatever
// happens to the game: the store is told only after the goods are safe in the player's file.
class ConsumableQueue final : public std::enable_shared_from_this<ConsumableQueue> {
public:
    ConsumableQueue(std::shared_ptr<IGoogleIABWrapper> store, std::shared_ptr<User> user);

    // Adds a purchase that the store has reported, with a new number of attempts. If there is an earlier one of the
    // same product, it must have been used up, since the store has sold the product again. That one is dropped, because
    // using it up once more would use up the new one. For the same reason, one that was given doesn't take the place of
    // one that wasn't: some stores go on listing what was used up.
    void Add(StorePurchase purchase);
    std::size_t Count() const { return consumables.size(); }
    // A purchase of this product whose goods weren't given yet, or null.
    const StorePurchase* FindUnclaimed(std::string_view productId) const;
    void ForgetUnclaimed();  // called before the store reports everything that the player owns

    // Tells the store which purchases were given, one after another, and stops at the first failure. This starts by
    // itself whenever goods were given.
    void ProcessQueue();
    bool IsProcessing() const { return isProcessing; }

private:
    struct Consumable {
        StorePurchase purchase;
        int attempts = 3;
    };
    using Iterator = std::vector<Consumable>::iterator;

    Routine Process();
    Routine Consume(std::string purchaseToken, EnumeratorResult<bool> isConsumed);
    Iterator Find(const std::string& purchaseToken);
    Iterator FindNext();

    std::shared_ptr<IGoogleIABWrapper> store;
    std::shared_ptr<User> user;
    std::vector<Consumable> consumables;
    bool isProcessing = false;
    Subscription granted;
};

}  // namespace InAppPurchase
