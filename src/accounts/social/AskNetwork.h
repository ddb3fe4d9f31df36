#pragma once

#include "accounts/SocialNetwork.h"
#include "runtime/Routine.h"

// What the game asks for when somebody signs in.
inline const std::vector<std::string> signInPermissions{"public_profile", "email", "user_friends"};

// Opens the network's dialog in which the player signs in and grants these permissions.
Routine AskNetwork(std::shared_ptr<ISocialNetwork> network, std::vector<std::string> permissions,
                   EnumeratorResult<ISocialNetwork::SignInAnswer> answer);
