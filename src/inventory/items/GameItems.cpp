#include "inventory/GameItems.h"

#include <algorithm>

#include <fmt/format.h>

#include "analytics/ClientErrorEvent.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "inventory/GameItemsSystemBuilder.h"

namespace {

class SupportedGameItemsRegistry final : public ISupportedGameItemsRegistry {
public:
    explicit SupportedGameItemsRegistry(std::shared_ptr<IAnalytics> analytics) : analytics(std::move(analytics)) {}

    void RegisterSupportedGameItems(std::shared_ptr<ISupportedGameItems> handler) override {
        handlers.push_back(std::move(handler));
    }

    void GiveItems(const std::vector<GameItem>& items, const std::optional<PurchaseInfoDto>& info,
                   Place place) override {
        for (const GameItem& item : items) {
            const auto supports = [&](const auto& handler) { return handler->IsItemSupported(item); };
            if (std::ranges::none_of(handlers, supports)) Report(item, place);
        }
        for (const auto& handler : handlers) {
            try {
                handler->GiveItems(items, info);
            } catch (const std::exception& error) {  // the player has paid for the other items, too
                Log::Error("some of what was bought couldn't be given: {}", error.what());
            }
        }
    }

private:
    void Report(const GameItem& item, const Place& place) {
        ClientErrorEvent event;
        event.errorName = "GameItemNotSupported";
        event.stackTrace = fmt::format("{}:{} in {}", place.file_name(), place.line(), place.function_name());
        event.data0 = fmt::format("GameItem With Type={} and Id={} is not supported.", item.ItemType, item.ItemId);
        analytics->LogEvent(std::move(event));
    }

    std::shared_ptr<IAnalytics> analytics;
    std::vector<std::shared_ptr<ISupportedGameItems>> handlers;
};

}  // namespace

GameItemsSystem GameItemsSystemBuilder::Build() {
    const auto& [analytics] = needed;
    return {std::make_shared<SupportedGameItemsRegistry>(analytics)};
}
template BuilderInfo BuilderOf<GameItemsSystemBuilder>();
