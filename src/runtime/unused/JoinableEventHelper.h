#pragma once

#include <string_view>

#include "base/DateTime.h"

// An event that players join within a window after its first day began, and then play for a limited time. Dates are
// written "2024-05-01" and begin at midnight UTC; an unreadable one lies in the distant past.
namespace JoinableEventHelper {

bool JoinWindowOpen(int joinWindowSeconds, std::string_view startDate, DateTime now = DateTime::UtcNow());
// How many seconds are left for a player who began at `playStart`. A player who has begun late only gets what is left
// of the event. Negative when the time is up.
int SecondsLeft(DateTime playStart, int eventSeconds, int maxPlaySeconds, std::string_view startDate,
                DateTime now = DateTime::UtcNow());

}  // namespace JoinableEventHelper
