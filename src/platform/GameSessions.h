#pragma once

#include <memory>
#include <set>

#include "base/Event.h"
#include "platform/ConfigProvider.h"
#include "runtime/DateHelper.h"

struct GameSessionConfig {
    int playPauseForNewSession = 1800;  // seconds away after which the next return is a new session
    static void Describe(auto& type) {
        type.With(ConfigProvider{"GameSessionConfig"})
            .Json("PlayPauseForNewSession", &GameSessionConfig::playPauseForNewSession);
    }
};

// One stretch of play. A new session begins after a long enough break, or when the game was updated. Whoever does
// something once a session asks whether it is pending for him, and consumes it.
class IGameSessionManager {
public:
    virtual ~IGameSessionManager() = default;
    Event<> newSessionStarted;
    virtual bool HasPendingSessionForRecipient(const void* recipient) const = 0;
    virtual void ConsumeSessionForRecipient(const void* recipient) = 0;
};

class IGameSessionManagerProvider {
public:
    virtual ~IGameSessionManagerProvider() = default;
    virtual std::shared_ptr<const GameSessionConfig> Configuration() const = 0;
    virtual bool IsOnAMap() const = 0;
};

class GameSessionManager final : public IGameSessionManager {
public:
    GameSessionManager(std::shared_ptr<IGameSessionManagerProvider> provider, std::shared_ptr<IVantrelDateTime> clock);
    ~GameSessionManager() override;

    bool HasPendingSessionForRecipient(const void* recipient) const override;
    void ConsumeSessionForRecipient(const void* recipient) override { consumed.insert(recipient); }

    void Begin();  // in the first frame
    // Called whenever the player does something. After a long break that begins a new session, once he is on a map, and
    // counts as a return to the game. Nothing else would notice that when the window was only left alone.
    void PlayerActed();
    void StoreMinimise();

private:
    void StartNewSession();
    int Pause() const { return provider->Configuration()->playPauseForNewSession; }

    std::shared_ptr<IGameSessionManagerProvider> provider;
    std::shared_ptr<IVantrelDateTime> clock;
    std::set<const void*> consumed;
    bool hasGottenNewSessionAfterBoot = false;
    std::int64_t lastActed = clock->SecondsPassed(), lastReturned = lastActed;
    Subscription returned;
};
