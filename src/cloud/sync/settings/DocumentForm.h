#pragma once

#include "runtime/Json.h"

// How settings look at the backend. Its database is told of changes by paths: a dot in a name would begin the next
// step, and a dollar sign a command. Names from outside, such as the id of a season or a payment, may have some, so
// there are others in their place. Tables without members are left out, as the database may do it, too.
namespace DocumentForm {

Json Write(const Json& settings);
Json Read(const Json& document);
// As changes are told against it. Older versions of the game may have brought names with dots, to which no path leads:
// a table with one is null here, so that it is replaced as a whole.
Json Changeable(const Json& document);

}  // namespace DocumentForm
