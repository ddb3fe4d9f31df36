#pragma once

#include "inventory/GameItems.h"
#include "liveops/seasonpass/SeasonPass.h"
#include "liveops/seasonpass/SeasonPassActivation.h"
#include "liveops/seasonpass/SeasonPassProgression.h"
#include "support/Attachments.h"

// Gives points and passes that come with letters of the help desk. Both wait for a season.
class SeasonPassAttachmentClaimer final : public UserSupport::IAttachmentClaimer {
public:
    SeasonPassAttachmentClaimer(std::shared_ptr<ISupportedGameItemsRegistry> gameItems,
                                std::shared_ptr<SeasonPassActivation> activation,
                                std::shared_ptr<SeasonPassProgression> progression,
                                std::shared_ptr<ISeasonPassMapButtonTokensPlacement> tokensPlacement)
        : gameItems(std::move(gameItems)),
          activation(std::move(activation)),
          progression(std::move(progression)),
          tokensPlacement(std::move(tokensPlacement)) {}

    std::vector<InventoryItem> GetSupportedAttachments() const override {
        return {InventoryItem::SeasonPassTicket, InventoryItem::SeasonPassPoints};
    }
    std::optional<std::vector<ItemAmount>> ClaimAttachments(const std::vector<ItemAmount>& gifts) override {
        if (!activation->IsSeasonRunning()) return std::nullopt;
        std::vector<ItemAmount> shown;
        for (const auto& [item, amount] : gifts) {
            const bool isTicket = item == InventoryItem::SeasonPassTicket;
            if (isTicket && progression->HasPurchasedSeasonPass()) continue;  // the player has a pass already
            const int count = isTicket ? 1 : amount;
            gameItems->GiveItems({{item.Text(), item.Text(), count}}, {});
            shown.push_back({item, count});
        }
        // The points have just been shown in the chest, so they don't fly to the button again.
        tokensPlacement->UpdateLastKnownPoints();
        return shown;
    }

private:
    std::shared_ptr<ISupportedGameItemsRegistry> gameItems;
    std::shared_ptr<SeasonPassActivation> activation;
    std::shared_ptr<SeasonPassProgression> progression;
    std::shared_ptr<ISeasonPassMapButtonTokensPlacement> tokensPlacement;
};
