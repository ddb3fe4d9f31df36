#include "accounts/FacebookAppRequestsSystemBuilder.h"
#include "accounts/requests/ReceivedRequests.h"
#include "accounts/requests/SentRequests.h"
#include "boot/BuilderOf.h"

FacebookAppRequestsSystem FacebookAppRequestsSystemBuilder::Build() {
    const auto& [graph, player, analytics, lifeCycle, account, inventory, presentPlayer] = needed;
    const auto cooldowns = std::make_shared<Cooldowns>(std::make_shared<VantrelDateTime>());
    // The cooldowns are about friends of the player who has left.
    account->userChanged.SubscribeForever([cooldowns](const std::optional<CloudUser>&) { cooldowns->ForgetAll(); });
    const auto received =
        std::make_shared<ReceivedRequests>(graph, player, analytics, *lifeCycle, *account,
                                           std::make_unique<PresentClaims>("Letters", inventory, presentPlayer));
    return {std::make_shared<AppRequestSender>(graph, player, analytics, account, cooldowns), cooldowns, received,
            received};
}
template BuilderInfo BuilderOf<FacebookAppRequestsSystemBuilder>();
