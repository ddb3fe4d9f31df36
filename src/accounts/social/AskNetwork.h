#pragma once

#include "accounts/SocialNetwork.h"
#include "runtime/Routine.h"

// Opens the network's dialog in which the player signs in and grants these permissions.
Routine AskNetwork(std::shared_ptr<ISocialNetwork> network, std::vector<std::string> permissions,
                   EnumeratorResult<ISocialNetwork::SignInAnswer> answer);
