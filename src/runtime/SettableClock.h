// A clock for tests, which stands still until it is moved.
#pragma once

#include "runtime/DateHelper.h"

class SettableClock final : public IVantrelDateTime {
public:
    explicit SettableClock(DateTime now = DateTime::Of(2024, 5, 1, 12, 0, 0, DateTime::Kind::Utc)) : now(now) {}

    DateTime now;
    DateTime UtcNow() const override { return now; }
    void Move(double seconds) { now = now + TimeSpan::FromSeconds(seconds); }
};
