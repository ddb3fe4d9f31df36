#pragma once

#include "cloud/sync/IAccount.h"

// Signing in with whichever account the game offers here.
namespace SignIn {

bool IsOffered(const IAccount& account);
bool IsOfferedToNewPlayer();  // and the game doesn't know him yet
Routine InOrOut(std::shared_ptr<IAccount> account);
// For who begins on this device, behind a view that asks to wait: ends when it is known what he has elsewhere.
Routine ComeBack(EnumeratorResult<bool> isSuccessful);

}  // namespace SignIn
