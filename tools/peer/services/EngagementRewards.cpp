// Gifts behind links: the first device that claims one has it. `gifts.json` in the peer's folder says which there are,
// by the last part of their links:
//
//   {"summer": {"network": "mail", "prizes": [{"name": "Inventory", "gameEnum": "Coin", "amount": 100}]}}
#include "peer/Services.h"

void AddEngagementRewards(PeerServices& services) {
    const auto claimOf = [](CloudCall& call) -> Json& {
        return TableIn(TableIn(call.kept, "engagementRewards"), call.body["rewardId"].ToText());
    };

    services.OnCloud("/game/v1/engagement-reward/get", Signer::Device, [claimOf](CloudCall& call) -> Json {
        Json gift = ReadWritten(call.folder / "gifts.json")[call.body["rewardId"].ToText()];
        if (gift.IsNull()) return Refuse(-404, "There is no such gift");
        gift.Set("rewardId", call.body["rewardId"]);
        if (const Json& owner = claimOf(call)["deviceId"]; !owner.IsNull()) gift.Set("claimedByDeviceId", owner);
        return JsonTable{{"reward", std::move(gift)}};
    });

    services.OnCloud("/game/v1/engagement-reward/claim", Signer::Device, [claimOf](CloudCall& call) -> Json {
        Json& claim = claimOf(call);
        const bool isFree = claim["deviceId"].IsNull();
        if (isFree) claim.Set("deviceId", IdOf("device", call.deviceUid));
        return JsonTable{{"claimed", isFree}};
    });
}
