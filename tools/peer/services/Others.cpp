#include "base/Text.h"
#include "peer/Services.h"

namespace {

// Each line is a family and its endpoints.
constexpr std::string_view ofDevices[] = {
    "/devices/v1/ backup/save",
    "/game/v1/ ab-tests/info level-rating/get",
    "/game/v1/star-tournament/ present status",
    "/game/v2/ generic-tournament/present star-tournament/join star-tournament/submit-score",
    "/game/v3/ scheduled-features/get",
    "/game/v3/generic-tournament/ get-past-unclaimed join present status submit",
    "/profile/v1/inbox/ get useItem",
    "/team/v1/ change-owner create get get-friends inbox/get-new-count leave remove-member search update",
    "/team/v1/ chat/get chat/send helps/claim helps/request helps/send lives/request lives/send",
    "/team/v1/ invite/accept invite/create invite/get invite/reject leaderboard/get profile-leaderboard/get",
    "/team/v1/ join join/accept join/get join/reject join/request",
    "/team/v1/level-help/ attempt-update claim get-by-profile request",
    "/team/v2/helps/ claim request send",
};
constexpr std::string_view ofUsers[] = {"/game/v1/social-challenge/ get reseat status submitChest submitLevel"};

void Add(PeerServices& services, std::span<const std::string_view> families, Signer signer) {
    for (const std::string_view family : families) {
        const auto words = Text::Split(family, ' ');
        for (const std::string_view endpoint : std::span(words).subspan(1))
            services.OnCloud(std::string(words[0]).append(endpoint), signer,
                             [](CloudCall&) -> Json { return JsonTable(); });
    }
}

}  // namespace

// Endpoints that the peer knows, and has nothing to tell about yet: it checks who asks, and answers that all went well.
// A service that is added takes its endpoints from here.
void AddOthers(PeerServices& services) {
    Add(services, ofDevices, Signer::Device);
    Add(services, ofUsers, Signer::User);
}
