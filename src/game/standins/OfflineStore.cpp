#include "game/standins/OfflineStore.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "engine/app/Application.h"
#include "engine/device/NativeAlert.h"
#include "platform/ActivityManager.h"
#include "platform/Configuration.h"
#include "platform/L.h"
#include "platform/SystemInfo.h"
#include "runtime/Codecs.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "runtime/Files.h"
#include "runtime/JsonSerializer.h"
#include "runtime/Random.h"
#include "shop/InAppProduct.h"

using InAppPurchase::PurchaseState;
using InAppPurchase::StoreProduct;
using InAppPurchase::StorePurchase;

namespace {

std::string PriceTag(double euros) {
    if (L::CurrentLanguageCode() != LanguageCode::DE) return fmt::format("€ {:.2f}", euros);
    std::string price = fmt::format("{:.2f}\u00a0€", euros);
    std::ranges::replace(price, '.', ',');
    return price;
}

// As long as those of real stores, and with all the letters that one of them uses.
std::string MakeToken() { return fmt::format("{0}.AO-{0}_{0}/{0}+==", MakeGuid()); }

}  // namespace

void OfflineStore::OwnedPurchase::Describe(Description<OwnedPurchase>& type) {
    type.Json("packageName", &OwnedPurchase::PackageName).Json("orderId", &OwnedPurchase::OrderId);
    type.Json("productId", &OwnedPurchase::ProductId).Json("developerPayload", &OwnedPurchase::DeveloperPayload);
    type.Json("type", &OwnedPurchase::Type).Json("purchaseTime", &OwnedPurchase::PurchaseTime);
    type.Json("state", &OwnedPurchase::State);
    type.Json("purchaseToken", &OwnedPurchase::PurchaseToken).Json("signature", &OwnedPurchase::Signature);
    type.Json("receipt", &OwnedPurchase::OriginalJson);
}

void OfflineStore::State::Describe(Description<State>& type) {
    type.Json("owned", &State::owned)
        .Json("paid", &State::paid)
        .Json("next", &State::next)
        .Json("billingRefused", &State::billingRefused);
    type.Json("inventoriesToFail", &State::inventoriesToFail).Json("consumptionsToFail", &State::consumptionsToFail);
    type.Json("delay", &State::delay);
}

OfflineStore::OfflineStore(std::filesystem::path file, std::shared_ptr<IConfigurationManager> configuration)
    : file(std::move(file)), configuration(std::move(configuration)) {
    if (const auto text = Files::Read(this->file)) state = JsonSerializer::Decode<State>(*text).value_or(State());
}

void OfflineStore::Init(std::string key) {
    publicKey = std::move(key);
    for (OwnedPurchase& purchase : state.owned) Pay(purchase);  // while the game was closed
    FiberCtrl::Pool().Run(TellWhetherItSells());
}
void OfflineStore::QueryInventory(std::vector<std::string> productIds) {
    FiberCtrl::Pool().Run(TellInventory(std::move(productIds)));
}
void OfflineStore::PurchaseProduct(std::string productId, std::string developerPayload) {
    FiberCtrl::Pool().Run(Sell(std::move(productId), std::move(developerPayload)));
}
void OfflineStore::ConsumeProduct(std::string productId) { FiberCtrl::Pool().Run(Consume(std::move(productId))); }

Routine OfflineStore::TellWhetherItSells() {
    co_yield WaitForAnswer();
    if (state.billingRefused.empty())
        billingSupported.Raise();
    else
        billingNotSupported.Raise(state.billingRefused);
}

Routine OfflineStore::TellInventory(std::vector<std::string> productIds) {
    co_yield WaitForAnswer();
    if (state.inventoriesToFail > 0) {
        --state.inventoriesToFail;
        queryInventoryFailed.Raise("response: 6:Error");
        co_return;
    }
    std::vector<StorePurchase> owned;
    for (const OwnedPurchase& purchase : state.owned) {
        if (std::ranges::count(untold, purchase.PurchaseToken) == 0) owned.push_back(purchase);
    }
    std::vector<StoreProduct> sold;
    for (const std::string& productId : productIds) {
        if (auto product = FindProduct(productId)) sold.push_back(std::move(*product));
    }
    std::ranges::reverse(sold);  // real stores don't keep to the order in which they are asked
    queryInventorySucceeded.Raise(owned, sold);
}

Routine OfflineStore::Sell(std::string productId, std::string developerPayload) {
    co_yield WaitForAnswer();
    const auto product = FindProduct(productId);
    EnumeratorResult<std::string> outcome;
    if (!product) {
        outcome.value = "fail response: 4:Item unavailable";
    } else if (FindOwned(productId) != state.owned.end()) {
        outcome.value = "fail response: 7:Item Already Owned";
    } else if (state.next.empty()) {
        co_yield AskPlayer(*product, outcome);
    } else {
        outcome.value = state.next.front();
        state.next.erase(state.next.begin());
        Save();
    }
    co_yield EndPurchase(outcome, MakePurchase(productId, std::move(developerPayload)));
}

StorePurchase OfflineStore::MakePurchase(const std::string& productId, std::string developerPayload) const {
    StorePurchase purchase{.PackageName = SystemInfoHelper::BundleIdentifier(),
                           .OrderId = "PRETENDED." + MakeGuid(),
                           .ProductId = productId,
                           .DeveloperPayload = std::move(developerPayload),
                           .Type = "inapp",
                           .PurchaseTime = static_cast<std::int64_t>(DateTime::UtcNow().ToUnixSeconds() * 1000),
                           .PurchaseToken = MakeToken()};
    Sign(purchase);
    return purchase;
}

// A real store signs with a key of its own that fits the public one. Here there is no money to protect.
void OfflineStore::Sign(StorePurchase& purchase) const {
    purchase.OriginalJson = Json(JsonTable{{"orderId", purchase.OrderId},
                                           {"packageName", purchase.PackageName},
                                           {"productId", purchase.ProductId},
                                           {"purchaseTime", purchase.PurchaseTime},
                                           {"purchaseState", static_cast<int>(purchase.State)},
                                           {"developerPayload", purchase.DeveloperPayload},
                                           {"purchaseToken", purchase.PurchaseToken}})
                                .Write();
    purchase.Signature = Codecs::ToBase64(Codecs::HmacSha256(publicKey, purchase.OriginalJson));
}

Routine OfflineStore::AskPlayer(StoreProduct product, EnumeratorResult<std::string> outcome) {
    NativeAlert::Show(
        {.title = L::Get(product.Title),
         .message = product.FormattedPrice + "\n\n" + L::Get("This store only pretends: nothing is charged."),
         .buttons = {L::Get("Buy"), L::Get("Cancel")},
         .answered = [outcome](std::optional<std::size_t> button) { outcome.value = button == 0 ? "buy" : "cancel"; }});
    while (outcome.value.empty()) co_yield NextFrame{};
}

Routine OfflineStore::EndPurchase(std::string outcome, StorePurchase purchase) {
    const std::string_view how = std::string_view(outcome).substr(0, outcome.find(' '));
    const std::string rest = outcome.substr(std::min(how.size() + 1, outcome.size()));
    if (how == "silent") co_return;
    // Some stores return what came with the request, and some don't. This one does so every other time.
    if (how != "foreign" && how != "refunded" && state.paid % 2 == 1) purchase.DeveloperPayload.clear();
    if (how == "buy" || how == "foreign") {
        Own(purchase);
        StorePurchase other = purchase;
        other.DeveloperPayload = "another session";
        if (how == "foreign") purchaseSucceeded.Raise(other);
        purchaseSucceeded.Raise(purchase);
    } else if (how == "refunded") {
        purchase.State = PurchaseState::Refunded;
        purchaseSucceeded.Raise(purchase);
    } else if (how == "cancel") {
        purchaseFailed.Raise("response: 1:User Canceled", 1);
    } else if (how == "fail") {
        purchaseFailed.Raise(rest, 6);
    } else if (how == "restart") {
        untold.push_back(purchase.PurchaseToken);
        Own(purchase);
    } else if (how == "late") {
        purchase.State = PurchaseState::Pending;
        Own(purchase);
        purchaseSucceeded.Raise(purchase);
    } else if (how != "leave") {
        Log::Error("a purchase can't end with '{}'", outcome);
    }
    // On a device the store's screen covers the game, which resumes afterwards. Here the window stays in front, so the
    // event is raised by hand.
    co_yield NextFrame{};
    ActivityManager::Resume();
    if (how == "late") {
        co_yield FiberHelper::WaitForRealtime(std::strtof(rest.c_str(), nullptr));
        const auto owned = std::ranges::find(state.owned, purchase.PurchaseToken, &OwnedPurchase::PurchaseToken);
        if (owned == state.owned.end()) co_return;
        Pay(*owned);
        purchase = *owned;
        purchaseSucceeded.Raise(purchase);
    } else if (how != "buy") {
        co_return;
    }
    co_yield FiberHelper::WaitForRealtime(0.3f);
    purchaseSucceeded.Raise(purchase);  // real stores repeat themselves
}

Routine OfflineStore::Consume(std::string productId) {
    co_yield WaitForAnswer();
    const auto owned = FindOwned(productId);
    const bool isOwned = owned != state.owned.end() && owned->State == PurchaseState::Purchased;
    if (state.consumptionsToFail > 0 || !isOwned) {
        state.consumptionsToFail = std::max(0, state.consumptionsToFail - 1);
        consumePurchaseFailed.Raise(isOwned ? "response: 6:Error" : "response: 8:Item not owned");
        co_return;
    }
    const StorePurchase purchase = *owned;
    state.owned.erase(owned);
    Save();
    consumePurchaseSucceeded.Raise(purchase);
}

// Waits as long as the store is told to take, and at least until the next frame, so that no answer comes within the
// call.
Routine OfflineStore::WaitForAnswer() const {
    co_yield NextFrame{};
    co_yield FiberHelper::WaitForRealtime(state.delay);
}

// The store shows its prices in another currency than the configuration. It doesn't sell products without a price.
std::optional<StoreProduct> OfflineStore::FindProduct(const std::string& productId) const {
    for (const auto& info : configuration->GetConfig<InAppPurchase::IAPConfig>()->InAppProducts) {
        if (info.FullIdentifier() != productId || info.Price <= 0) continue;
        return StoreProduct{.Title = info.Title,
                            .Price = PriceTag(info.Price),
                            .Type = "inapp",
                            .Description = info.Description,
                            .ProductId = productId,
                            .PriceCurrencyCode = "EUR",
                            .PriceInMicros = static_cast<std::int64_t>(info.Price * 1e6),
                            .FormattedPrice = PriceTag(info.Price)};
    }
    return std::nullopt;
}

std::vector<OfflineStore::OwnedPurchase>::iterator OfflineStore::FindOwned(const std::string& productId) {
    return std::ranges::find(state.owned, productId, &OwnedPurchase::ProductId);
}

// Stores a purchase on the disk before anybody hears of it, since a real store keeps it elsewhere, too.
void OfflineStore::Own(const StorePurchase& purchase) {
    state.owned.push_back({purchase});
    if (purchase.State == PurchaseState::Purchased) ++state.paid;
    Save();
}

void OfflineStore::Pay(OwnedPurchase& purchase) {
    if (purchase.State != PurchaseState::Pending) return;
    purchase.State = PurchaseState::Purchased;
    Sign(purchase);
    ++state.paid;
    Save();
}

void OfflineStore::Save() const { Files::Write(file, JsonSerializer::Encode(state)); }

OfflineStoreBillingSystem OfflineStoreBillingSystemBuilder::Build() {
    const auto& [configuration] = needed;
    return {std::make_shared<OfflineStore>(Application::Current().DataFolder() / "store.json", configuration)};
}
template BuilderInfo BuilderOf<OfflineStoreBillingSystemBuilder>();
