#include "base/Errors.h"
#include "boot/BuilderOf.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "platform/ActivityManager.h"
#include "platform/GameSessionSystemBuilder.h"
#include "platform/GameSessions.h"
#include "platform/SystemInfo.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr std::string_view minimiseKey = "DirectorLastMinimise", versionKey = "GameSessionManagerLastMinorVersion",
                           dateFormat = "0:d/M/yyyy HH:mm:ss";

GameSessionManager* currentManager = nullptr;

// Passes on what happens to the application, and whether the player does anything.
class Lifecycle final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    std::weak_ptr<GameSessionManager> manager;

protected:
    void Started() override { Tell(&GameSessionManager::Begin); }
    void Update() override {
        const vec2 before = std::exchange(pointer, Input::PointerPosition());
        if (std::exchange(hasCome, false) || pointer != before || Input::AnythingWentDown())
            Tell(&GameSessionManager::PlayerActed);
    }
    void ApplicationFocused(bool isFocused) override {
        hasCome = isFocused;
        if (!isFocused) Tell(&GameSessionManager::StoreMinimise);
    }
    void ApplicationQuits() override { Tell(&GameSessionManager::StoreMinimise); }

private:
    void Tell(void (GameSessionManager::*moment)()) {
        if (const auto alive = manager.lock()) ((*alive).*moment)();
    }

    vec2 pointer{0};
    bool hasCome = false;
};

// The time when the game was last minimised. An unreadable one counts as missing, and is replaced at the next check.
DateTime LoadLastMinimise() {
    return DateTime::Parse(VantrelPlayerPrefs::GetString(minimiseKey), dateFormat, DateTime::Kind::Utc)
        .value_or(DateHelper::DefaultTime());
}

}  // namespace

GameSessionManager::GameSessionManager(std::shared_ptr<IGameSessionManagerProvider> provider,
                                       std::shared_ptr<IVantrelDateTime> clock)
    : provider(std::move(provider)), clock(std::move(clock)) {
    if (currentManager) Fail("there is a GameSessionManager already");
    currentManager = this;
    returned =
        ActivityManager::onResumeNeverIgnoredEvent.Subscribe([this] { lastReturned = this->clock->SecondsPassed(); });
}

GameSessionManager::~GameSessionManager() { currentManager = nullptr; }

bool GameSessionManager::HasPendingSessionForRecipient(const void* recipient) const {
    return hasGottenNewSessionAfterBoot && !consumed.contains(recipient);
}

void GameSessionManager::Begin() {
    const double secondsAway = (clock->UtcNow() - LoadLastMinimise()).TotalSeconds();
    const std::string version = VantrelPlayerPrefs::GetString(versionKey);
    const bool isSameVersion =
        SystemInfoHelper::IsMinorVersionMatch(version) && SystemInfoHelper::IsPatchVersionMatch(version);
    if (std::floor(secondsAway) > Pause() || !isSameVersion) StartNewSession();
    StoreMinimise();
    VantrelPlayerPrefs::SetString(versionKey, SystemInfoHelper::BundleShortVersion());
}

void GameSessionManager::PlayerActed() {
    constexpr int shortestAbsence = 60;  // seconds; without a pause, each tap would begin a session
    const int pause = std::max(Pause(), shortestAbsence);
    const std::int64_t now = clock->SecondsPassed();
    const bool wasAway = now - lastActed > pause;
    if (wasAway && !provider->IsOnAMap()) return;
    lastActed = now;
    if (!wasAway) return;
    StartNewSession();
    // A game that was minimised has raised this event already.
    if (now - lastReturned > pause) ActivityManager::Resume();
}

void GameSessionManager::StoreMinimise() {
    VantrelPlayerPrefs::SetString(minimiseKey, clock->UtcNow().Format(dateFormat));
}

void GameSessionManager::StartNewSession() {
    hasGottenNewSessionAfterBoot = true;
    consumed.clear();
    newSessionStarted.Raise();
}

GameSessionSystem GameSessionSystemBuilder::Build() {
    const auto& [provider] = needed;
    const auto manager = std::make_shared<GameSessionManager>(provider, std::make_shared<VantrelDateTime>());
    SceneObject::Create("GameSessionManagerLifecycle").SurviveSceneChanges().Add<Lifecycle>().manager = manager;
    return {manager};
}
template BuilderInfo BuilderOf<GameSessionSystemBuilder>();
