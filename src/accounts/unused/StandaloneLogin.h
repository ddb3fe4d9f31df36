#pragma once

#include "accounts/SocialGraph.h"

struct StandaloneLoginResult {
    std::string error;  // why there is no id; empty, too, when the player hasn't signed in
    bool isLoggedIn = false;
    std::string userId;
};

// Signs the player in to the social network and reads his id there, without the game's account: that doesn't hear of
// it. Who is signed in already isn't asked again.
Routine LogInStandalone(std::shared_ptr<ISocialNetwork> network, std::shared_ptr<ISocialGraph> graph,
                        EnumeratorResult<StandaloneLoginResult> result);
