#include "peer/Services.h"
#include "runtime/Codecs.h"
#include "shop/UnvalidatedTransactionEvent.h"

namespace {

// Reads a parameter of an event. Events arrive as lists of columns, without names.
std::string Read(const Json& event, std::string_view parameterName) {
    const auto& definition = EventDefinition::Of(TypeOf<InAppPurchase::UnvalidatedTransactionEvent>());
    for (const auto& parameter : definition.parameters) {
        if (parameter.member->name == parameterName) return event[parameter.column].ToText();
    }
    return {};
}

std::string FindFault(const Json& event, const std::string& storeKey) {
    const std::string receiptText = Read(event, "TransactionReceipt");
    const std::string signature = Codecs::ToBase64(Codecs::HmacSha256(storeKey, receiptText));
    if (!Codecs::AreEqual(Read(event, "TransactionSignature"), signature)) return "not signed by the store";
    const Json receipt = Json::Parse(receiptText);
    if (receipt["packageName"].ToText() != Read(event, "BundleIdentifier")) return "paid to another application";
    if (receipt["productId"].ToText() != Read(event, "ProductId")) return "paid for another product";
    if (receipt["purchaseToken"].ToText() != Read(event, "TransactionId")) return "of another transaction";
    if (receipt["purchaseState"].AsInteger() != 0) return "not paid";
    return "";
}

}  // namespace

void CheckTransaction(const Json& event, const std::string& storeKey, Json& kept) {
    Json& transaction = TableIn(TableIn(kept, "transactions"), Read(event, "TransactionId"));
    if (transaction["result"].ToText() == "paid") return;
    const std::string fault = FindFault(event, storeKey);
    transaction.Set("productId", Read(event, "ProductId"));
    transaction.Set("result", fault.empty() ? "paid" : fault);
}
