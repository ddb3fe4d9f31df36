#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Description.h"
#include "boot/SystemBuilder.h"
#include "runtime/Routine.h"
#include "shop/IGoogleIABWrapper.h"

class IConfigurationManager;

// In place of the device's store, which can't be reached from here. It sells the products of the configuration, asks
// the player like a real one, and charges nothing. What was bought lies in a file of its own, as if it were the
// store's: so deleting both files of preferences is a new installation, and killing the game an interrupted purchase.
//
// The same file tells how it behaves, for tests and for whoever wants to see the game in trouble:
//
//   {"next": ["late 3", "cancel"], "consumptionsToFail": 2}
class OfflineStore final : public InAppPurchase::IGoogleIABWrapper, public std::enable_shared_from_this<OfflineStore> {
public:
    struct OwnedPurchase : InAppPurchase::StorePurchase {
        static void Describe(Description<OwnedPurchase>& type);
    };
    struct State {
        std::vector<OwnedPurchase> owned;
        int paid = 0;  // all purchases ever

        // How the next purchases end, in place of asking the player:
        //   buy            paid
        //   cancel         refused by the player
        //   fail TEXT      refused by the store
        //   leave          the player is back without an answer, and hasn't paid
        //   late SECONDS   pending, and paid after that time, or while the game is closed; until then the store doesn't
        //                  sell it again
        //   restart        the player is back without an answer, and has paid; nobody hears of it before the next start
        //   foreign        reported with another session's payload first
        //   refunded       paid and given back
        //   silent         no answer at all
        std::vector<std::string> next;
        std::string billingRefused;  // the reason why it sells nothing
        int inventoriesToFail = 0, consumptionsToFail = 0;
        float delay = 0;  // seconds before each answer

        static void Describe(Description<State>& type);
    };

    OfflineStore(std::filesystem::path file, std::shared_ptr<IConfigurationManager> configuration);

    bool ChargesNothing() const override { return true; }
    void Init(std::string publicKey) override;
    void QueryInventory(std::vector<std::string> productIds) override;
    void PurchaseProduct(std::string productId, std::string developerPayload) override;
    void ConsumeProduct(std::string productId) override;

    State state;

private:
    InAppPurchase::StorePurchase MakePurchase(const std::string& productId, std::string developerPayload) const;
    Routine TellWhetherItSells();
    Routine TellInventory(std::vector<std::string> productIds);
    Routine Sell(std::string productId, std::string developerPayload);
    Routine AskPlayer(InAppPurchase::StoreProduct product, EnumeratorResult<std::string> outcome);
    Routine EndPurchase(std::string outcome, InAppPurchase::StorePurchase purchase);
    Routine Consume(std::string productId);
    Routine WaitForAnswer() const;
    std::optional<InAppPurchase::StoreProduct> FindProduct(const std::string& productId) const;
    std::vector<OwnedPurchase>::iterator FindOwned(const std::string& productId);
    void Own(const InAppPurchase::StorePurchase& purchase);
    void Pay(OwnedPurchase& purchase);  // if it is pending
    void Sign(InAppPurchase::StorePurchase& purchase) const;
    void Save() const;

    std::filesystem::path file;
    std::shared_ptr<IConfigurationManager> configuration;
    std::string publicKey;
    std::vector<std::string> untold;  // tokens of purchases that come to light at the next start
};

struct OfflineStoreBillingSystem {
    std::shared_ptr<InAppPurchase::IGoogleIABWrapper> billing;
};
struct OfflineStoreBillingSystemBuilder final : SystemBuilder<OfflineStoreBillingSystem, IConfigurationManager> {
    OfflineStoreBillingSystem Build();
};
