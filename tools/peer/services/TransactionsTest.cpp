#include <gtest/gtest.h>

#include "peer/Services.h"
#include "runtime/Codecs.h"
#include "shop/UnvalidatedTransactionEvent.h"

namespace {

constexpr const char* storeKey = "key";

using Values = std::map<std::string, std::string, std::less<>>;  // of the event, by name

std::string Sign(const std::string& receipt) { return Codecs::ToBase64(Codecs::HmacSha256(storeKey, receipt)); }

Values MakePayment() {
    const std::string receipt = R"({"packageName":"game","productId":"coins","purchaseToken":"1","purchaseState":0})";
    return {{"BundleIdentifier", "game"},
            {"ProductId", "coins"},
            {"TransactionId", "1"},
            {"TransactionReceipt", receipt},
            {"TransactionSignature", Sign(receipt)}};
}

std::string Check(const Values& values, Json& kept) {
    Json event{JsonTable()};
    for (const auto& parameter : EventDefinition::Of(TypeOf<InAppPurchase::UnvalidatedTransactionEvent>()).parameters) {
        if (const auto value = values.find(parameter.member->name); value != values.end())
            event.Set(parameter.column, value->second);
    }
    CheckTransaction(event, storeKey, kept);
    return kept["transactions"][values.at("TransactionId")]["result"].ToText();
}

}  // namespace

TEST(Transactions, AreTrueWhenTheStoreHasSignedThem) {
    Json kept{JsonTable()};
    EXPECT_EQ(Check(MakePayment(), kept), "paid");

    for (const auto& [name, forged, result] :
         {std::tuple{"TransactionReceipt", R"({"productId":"chest"})", "not signed by the store"},
          {"TransactionSignature", "", "not signed by the store"},
          {"BundleIdentifier", "another", "paid to another application"},
          {"ProductId", "chest", "paid for another product"},
          {"TransactionId", "2", "of another transaction"}}) {
        Json others{JsonTable()};
        Values payment = MakePayment();
        payment[name] = forged;
        EXPECT_EQ(Check(payment, others), result) << name;
    }
    Values refunded = MakePayment();
    refunded["TransactionId"] = "3";
    refunded["TransactionReceipt"] =
        R"({"packageName":"game","productId":"coins","purchaseToken":"3","purchaseState":2})";
    refunded["TransactionSignature"] = Sign(refunded["TransactionReceipt"]);
    EXPECT_EQ(Check(refunded, kept), "not paid");

    // A forged message doesn't undo a payment.
    Values forged = MakePayment();
    forged["TransactionSignature"] = "";
    EXPECT_EQ(Check(forged, kept), "paid");
}
