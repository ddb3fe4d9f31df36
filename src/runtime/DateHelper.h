#pragma once

#include <memory>
#include <string>
#include <type_traits>

#include "base/DateTime.h"
#include "base/SystemClock.h"

// The clock that modules are handed. The game reads the time through it alone, so that tests can set it.
class IVantrelDateTime {
public:
    virtual ~IVantrelDateTime() = default;
    virtual DateTime UtcNow() const = 0;
    // Goes on evenly, also when somebody sets the date. Only differences mean something, within one run of the game.
    virtual std::int64_t SecondsPassed() const = 0;
};
class VantrelDateTime final : public IVantrelDateTime {
public:
    DateTime UtcNow() const override { return DateTime::UtcNow(); }
    std::int64_t SecondsPassed() const override { return SystemClock::Passed().count(); }
};

// Corrects a stored moment that lies later than is possible, which happens when the device's clock was ahead as it was
// stored. It is set to `latest`. True when it was changed, so that the caller can save it.
template <class Moment>
bool PutRight(Moment& stored, const std::type_identity_t<Moment>& latest) {
    if (stored <= latest) return false;
    stored = latest;
    return true;
}

// Day and hour numbers count from 1 January 2014 in local time, so days change at the player's midnight.
namespace DateHelper {

int GetDayId();
int GetDayIdFromDate(DateTime date);
DateTime GetLocalTimeFromDayId(int dayId);
int GetHourId();
int DifferenceInDays(DateTime first, DateTime second, bool absolute = true);

DateTime DefaultTime();  // 1 January 2000
// The date in a text of this format, or the earliest date when the text doesn't fit.
DateTime GetDateTimeFromString(std::string_view text, std::string_view format = "yyyy-MM-dd");
// For stored texts whose separators depend on who wrote them. Throws when the digits don't fit either.
DateTime ParseDateTimeCultureSafe(std::string_view text, std::string_view format);
// Whole seconds since 1970; a date that isn't marked UTC is taken as local time.
double GetUnixTimestampFromDateTime(DateTime date);

// How long ago something was written, in English: "3 hours ago". Empty for more than 30 days, and for the future.
std::string GetPrettyDate(DateTime date, DateTime now = DateTime::Now());

}  // namespace DateHelper
