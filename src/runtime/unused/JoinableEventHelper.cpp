#include "runtime/unused/JoinableEventHelper.h"

#include <algorithm>

#include "runtime/DateHelper.h"

bool JoinableEventHelper::JoinWindowOpen(int joinWindowSeconds, std::string_view startDate, DateTime now) {
    const DateTime start = DateHelper::GetDateTimeFromString(startDate);
    return now >= start && now <= start + TimeSpan::FromSeconds(joinWindowSeconds);
}

int JoinableEventHelper::SecondsLeft(DateTime playStart, int eventSeconds, int maxPlaySeconds,
                                     std::string_view startDate, DateTime now) {
    const DateTime eventEnd = DateHelper::GetDateTimeFromString(startDate) + TimeSpan::FromSeconds(eventSeconds);
    const double allowed = std::min<double>(maxPlaySeconds, std::trunc((eventEnd - playStart).TotalSeconds()));
    const double left = allowed - std::trunc((now - playStart).TotalSeconds());
    return static_cast<int>(std::clamp(left, -2147483648.0, 2147483647.0));
}
