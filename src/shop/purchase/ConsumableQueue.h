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

    // As the store reports it, at any time, with new attempts. An earlier one of the product must be used up by now,
    // since the store has sold it again: asking for that one would use up this one.
    void Add(StorePurchase purchase);
    std::size_t Count() const { return consumables.size(); }
    // A purchase whose goods nobody has given.
    const StorePurchase* FindUnclaimed(std::string_view productId) const;
    void ForgetUnclaimed();  // before the store reports all that is owned

    // Consumes what was given, one after another up to the first failure. It begins by itself whenever something was.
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
