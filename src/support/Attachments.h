// Gifts that come with letters. The inventory takes its items by itself; a module with others registers who gives them:
//
//   class PointsClaimer final : public UserSupport::IAttachmentClaimer {
//       std::vector<InventoryItem> GetSupportedAttachments() const override { return {SeasonPassPoints}; }
//       std::optional<std::vector<ItemAmount>> ClaimAttachments(const std::vector<ItemAmount>& gifts) override {
//           if (!season->IsRunning()) return std::nullopt;
//           season->AddPoints(gifts[0].Amount);
//           return gifts;
//       }
//   };
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "inventory/InventoryItem.h"

namespace UserSupport {

class IAttachmentClaimer {
public:
    virtual ~IAttachmentClaimer() = default;
    // Letters with other gifts than somebody's here keep them, for a version of the game that knows them.
    virtual std::vector<InventoryItem> GetSupportedAttachments() const = 0;
    // Gives some of these to the player, each item once with all that there is of it, stores that before it returns,
    // and returns what the chest shows of them. Nothing when he can't have them now, and then nothing has changed: they
    // are kept, and tried again when he comes to the map.
    virtual std::optional<std::vector<ItemAmount>> ClaimAttachments(const std::vector<ItemAmount>& gifts) = 0;
};

class IAttachmentClaimerRegistry {
public:
    virtual ~IAttachmentClaimerRegistry() = default;
    virtual void RegisterClaimer(std::shared_ptr<IAttachmentClaimer> claimer) = 0;  // also while the game runs
};

}  // namespace UserSupport
