#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/AnyReference.h"

// A service outside of the game that hears of its milestones. The value is an int, a std::string, a record such as the
// one below, or nothing.
class IExternalAnalyticsListener {
public:
    virtual ~IExternalAnalyticsListener() = default;
    virtual void Track(std::string_view eventName, AnyReference value) = 0;
};

// Tells milestones and purchases to services outside of the game, which modules never call themselves.
class IExternalAnalytics {
public:
    virtual ~IExternalAnalytics() = default;
    virtual void RegisterListener(std::shared_ptr<IExternalAnalyticsListener> listener) = 0;
    virtual void Track(std::string_view eventName, AnyReference value = {}) = 0;
};

// Goes with the event "in_app_purchase".
struct InAppPurchaseDTO {
    std::string identifier, title;  // of the product
    std::string currencyCode;
    double localPrice = 0;
    std::string transactionId, transactionReceipt, transactionSignature;  // as the store gave them
};

// Passes everything on, to each listener once, in the order in which they came.
class ExternalAnalytics final : public IExternalAnalytics {
public:
    void RegisterListener(std::shared_ptr<IExternalAnalyticsListener> listener) override {
        if (std::ranges::find(listeners, listener) == listeners.end()) listeners.push_back(std::move(listener));
    }
    void Track(std::string_view eventName, AnyReference value) override {
        for (const auto& listener : listeners) listener->Track(eventName, value);
    }

private:
    std::vector<std::shared_ptr<IExternalAnalyticsListener>> listeners;
};
