#pragma once

#include <optional>
#include <string>

#include "cloud/client/VantrelCloud.h"
#include "runtime/Stored.h"

struct PersistedState {
    std::optional<std::string> nonceSession, nonceValue;
    std::int64_t serverTime = 0, serverTimeReceived = 0;

    static void Describe(auto& type) {
        type.Json("NonceSession", &PersistedState::nonceSession)
            .Json("NonceValue", &PersistedState::nonceValue)
            .Json("ServerTime", &PersistedState::serverTime)
            .Json("ServerTimeReceived", &PersistedState::serverTimeReceived);
    }
    bool operator==(const PersistedState&) const = default;
};

// Keeps what the next request must repeat from earlier answers, also after a restart.
class PersistedStateHandler final : public IServerInformation {
public:
    const PersistedState& Get() const { return *state; }
    // Takes all of an answer at once: half of a nonce would be none.
    void Set(PersistedState changed) {
        if (changed != *state) state.Set(std::move(changed));
    }

    std::int64_t GetServerTime() const override { return state->serverTime; }
    std::int64_t GetServerTimeReceived() const override { return state->serverTimeReceived; }
    std::string GetNonceSession() const override { return state->nonceSession.value_or(""); }
    std::string GetNonceValue() const override { return state->nonceValue.value_or(""); }

private:
    Stored<PersistedState> state{"VantrelCloud", "PersistedStateKey"};
};
