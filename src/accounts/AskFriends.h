// Asks friends for something, or sends it to them, from any screen:
//
//   FiberCtrl::Pool().Run(AskFriends::Open(AskFriends::Purpose::Key, true));
#pragma once

#include <string>
#include <vector>

#include "accounts/AppRequests.h"

namespace AskFriends {

enum class Purpose : int { Life = 0, GiftLives = 1, TournamentLife = 3, Key = 4 };

// Whether there is a social network.
bool IsAvailable();
// Lets the player choose the friends. Signs him in first, if need be; unless he wants a key, he is told before what
// that brings. With `showMoreFriends`, the last row invites friends who don't play yet.
Routine Open(Purpose purpose, bool showMoreFriends);
// Sends the request or the gift to these friends. The player is told when that wasn't possible.
Routine Send(Purpose purpose, std::vector<std::string> friendIds, EnumeratorResult<bool> isSent);
// Invites friends who don't play yet, whom the player chooses in the network's own dialog. He is told as with `Send`.
Routine Invite();
// Tells the player why nothing was sent, unless he has cancelled it himself.
Routine TellWhyNotSent(SocialAnswer answer);

}  // namespace AskFriends
