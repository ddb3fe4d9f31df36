#include "base/Errors.h"
#include "boot/BuilderOf.h"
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

// Passes on what happens to the application.
class Lifecycle final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    std::weak_ptr<GameSessionManager> manager;

protected:
    void Started() override {
        if (const auto alive = manager.lock()) alive->CheckNewSession();
    }
    void ApplicationFocused(bool isFocused) override { Tell(&GameSessionManager::FocusChanged, isFocused); }
    void ApplicationQuits() override { Tell(&GameSessionManager::Quit); }

private:
    template <class... Arguments>
    void Tell(void (GameSessionManager::*moment)(Arguments...), Arguments... arguments) {
        if (const auto alive = manager.lock()) ((*alive).*moment)(arguments...);
    }
};

// An unreadable date counts as none; the next check writes it anew.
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
}

GameSessionManager::~GameSessionManager() { currentManager = nullptr; }

bool GameSessionManager::HasPendingSessionForRecipient(const void* recipient) const {
    return hasGottenNewSessionAfterBoot && !consumed.contains(recipient);
}

bool GameSessionManager::CheckNewSession() {
    const double secondsAway = (clock->UtcNow() - LoadLastMinimise()).TotalSeconds();
    const std::string version = VantrelPlayerPrefs::GetString(versionKey);
    const bool isSameVersion =
        SystemInfoHelper::IsMinorVersionMatch(version) && SystemInfoHelper::IsPatchVersionMatch(version);
    const bool isNew = std::floor(secondsAway) > provider->Configuration()->playPauseForNewSession || !isSameVersion;
    if (isNew) StartNewSession();
    Quit();
    return isNew;
}

void GameSessionManager::FocusChanged(bool isFocused) {
    if (!isFocused)
        StoreMinimise();
    else if (provider->IsOnAMap() && CheckNewSession())
        ActivityManager::Resume();  // who only turned to other windows hears what is new, too
}

void GameSessionManager::Quit() {
    StoreMinimise();
    VantrelPlayerPrefs::SetString(versionKey, SystemInfoHelper::BundleShortVersion());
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
    SceneObject& object = SceneObject::Create("GameSessionManagerLifecycle");
    object.SurviveSceneChanges();
    object.Add<Lifecycle>().manager = manager;
    return {manager};
}
template BuilderInfo BuilderOf<GameSessionSystemBuilder>();
