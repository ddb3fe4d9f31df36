#pragma once

#include <algorithm>
#include <functional>
#include <vector>

#include "base/Errors.h"
#include "runtime/Routine.h"

// Routines that other modules run at a fixed point of somebody's sequence, one after another, in the order in which
// they joined. The owner waits for all of them. The list must not change while it runs.
template <class... Arguments>
class HookList {
public:
    using Hook = std::function<Routine(Arguments...)>;
    using Token = int;

    Token Register(Hook hook) {
        hooks.push_back({++lastToken, std::move(hook)});
        ++version;
        return lastToken;
    }
    void Unregister(Token token) {
        if (std::erase_if(hooks, [token](const Entry& entry) { return entry.token == token; }) > 0) ++version;
    }

    Routine InvokeAll(Arguments... arguments) {
        for (std::size_t i = 0; i < hooks.size(); ++i) {
            const int before = version;
            co_yield YieldOf(hooks[i].hook(arguments...));
            if (version != before) Fail("a hook list changed while it was running");
        }
    }

protected:
    // A hook without a routine costs one frame.
    static Yield YieldOf(Routine routine) {
        if (routine) return routine;
        return NextFrame{};
    }

    struct Entry {
        Token token;
        Hook hook;
    };
    std::vector<Entry> hooks;
    Token lastToken = 0;
    int version = 0;
};

// A hook list whose hooks can end the run: they are also given a box that they set to true.
template <class Argument>
class BreakableHookList : public HookList<Argument, EnumeratorResult<bool>> {
public:
    Routine InvokeAll(Argument argument, EnumeratorResult<bool> breakOut) {
        for (std::size_t i = 0; i < this->hooks.size(); ++i) {
            const int before = this->version;
            co_yield this->YieldOf(this->hooks[i].hook(argument, breakOut));
            if (this->version != before) Fail("a hook list changed while it was running");
            if (breakOut.value) break;
        }
    }
};
