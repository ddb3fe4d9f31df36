#pragma once

// Counts the reasons to switch something off; it is on when none is left. `enabler += false` adds a reason, `+= true`
// takes one away.
class NestedEnabler {
public:
    NestedEnabler(bool enabled = true) : disableCount(enabled ? 0 : 1) {}

    operator bool() const { return disableCount == 0; }
    NestedEnabler& operator+=(bool enable) {
        if (!enable)
            ++disableCount;
        else if (disableCount > 0)
            --disableCount;
        return *this;
    }

private:
    int disableCount;
};
