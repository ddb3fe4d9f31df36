// A clock for tests, which stands still until it is moved.
#pragma once

#include "runtime/DateHelper.h"

class SettableClock final : public IVantrelDateTime {
public:
    explicit SettableClock(DateTime now = DateTime::Of(2024, 5, 1, 12, 0, 0, DateTime::Kind::Utc)) : now(now) {}

    DateTime now;
    DateTime UtcNow() const override { return now; }
    std::int64_t SecondsPassed() const override { return static_cast<std::int64_t>((now - ahead).ToUnixSeconds()); }
    void Move(double seconds) { now = now + TimeSpan::FromSeconds(seconds); }
    // The date alone, as players do.
    void Set(double seconds) {
        Move(seconds);
        ahead.ticks += TimeSpan::FromSeconds(seconds).ticks;
    }

private:
    TimeSpan ahead;
};
