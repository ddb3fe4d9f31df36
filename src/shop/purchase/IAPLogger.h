#pragma once

#include "runtime/VantrelLogger.h"
#include "shop/IGoogleIABWrapper.h"

namespace InAppPurchase {

// What developers read of the purchase engine. Each message is a function that is only called when somebody does.
namespace IAPLogger {

inline constexpr std::string_view category = "IAP";

void Log(auto&& message) { VantrelLogger::Debug(category, message); }
void Warning(auto&& message) { VantrelLogger::Warning(category, message); }
void Error(auto&& message) { VantrelLogger::Error(category, message); }

}  // namespace IAPLogger

// All that a log may show of a purchase.
std::string Describe(const StorePurchase& purchase);

}  // namespace InAppPurchase
