#pragma once

// Knows whether the game ended as it should the last time.
class ICrashReporter {
public:
    virtual ~ICrashReporter() = default;
    virtual bool DidCrashInLastSession() const = 0;
};
