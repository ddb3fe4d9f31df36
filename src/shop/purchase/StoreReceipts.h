// What other stores hand out of a payment, in the form in which it is checked.
#pragma once

#include <string>
#include <string_view>

#include "runtime/Json.h"

namespace InAppPurchase {

namespace AmazonTransactionReceiptConverter {

// Joins the receipt and the user data of a payment. Both are JSON already, and stay as the store has written them.
inline std::string Convert(std::string_view receipt, std::string_view userData) {
    return fmt::format(R"({{"userData":{},"receipt":{}}})", userData, receipt);
}

}  // namespace AmazonTransactionReceiptConverter

// The signature of a purchase as the store writes it. Empty when it has none.
inline std::string GetSignature(std::string_view storePurchase) {
    const Json purchase = Json::Parse(storePurchase);
    const std::string* signature = purchase["signature"].AsText();
    return signature ? *signature : "";
}

}  // namespace InAppPurchase
