// Gifts that come with letters. The inventory takes its items by itself; a module with other items registers a claimer
// for them:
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
    // The items that this claimer can give. Letters with other gifts keep them until a version of the game knows them.
    virtual std::vector<InventoryItem> GetSupportedAttachments() const = 0;
    // Gives some of these items to the player and stores that before it returns. Each item is listed once, with its
    // whole amount. Returns what the chest shows. If the player can't have them now, this returns nothing and changes
    // nothing. They are kept then, and tried again when he comes to the map.
    virtual std::optional<std::vector<ItemAmount>> ClaimAttachments(const std::vector<ItemAmount>& gifts) = 0;
};

class IAttachmentClaimerRegistry {
public:
    virtual ~IAttachmentClaimerRegistry() = default;
    virtual void RegisterClaimer(std::shared_ptr<IAttachmentClaimer> claimer) = 0;  // also while the game runs
};

}  // namespace UserSupport
