#include "support/unused/AttachmentData.h"

#include <limits>

std::vector<AttachmentData> ListAttachments(const IInventoryManager& inventory) {
    constexpr int day = 86400;
    std::vector<AttachmentData> all;
    const auto add = [&](const char* item, int maxAmount, const char* type = "number") {
        const auto metaData = inventory.GetMetaData(item);
        all.push_back(
            {.gameEnum = item, .name = metaData ? metaData->title : item, .maxAmount = maxAmount, .type = type});
    };
    add("season-pass", 1);
    add("season-pass-points", std::numeric_limits<int>::max());
    add("Coin", 15000);
    for (const char* item : {"BoosterRainbow", "BoosterSuperQueue", "BoosterFinalPower", "BoosterShield",
                             "BoosterSuperAim", "BoosterExtraMoves", "TicketBronze", "TicketSilver", "TicketGold"})
        add(item, 500);
    for (const char* item :
         {"UnlimitedLives", "BoosterSuperQueue_Unlimited", "BoosterShield_Unlimited", "BoosterSuperAim_Unlimited"})
        add(item, day, "time");
    return all;
}
