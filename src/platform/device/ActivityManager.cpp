#include "platform/ActivityManager.h"

#include "engine/app/Application.h"
#include "runtime/FiberCtrl.h"

namespace {

int ignored = 0;

// If the application resumes in the same frame as the pop, that still belongs to the system's screen. So the pop takes
// effect one frame later.
Routine PopAfterOneFrame() {
    co_yield NextFrame{};
    ignored = std::max(0, ignored - 1);
}

// Passes on whether the application has the focus, which only parts of the scene hear.
class FocusListener final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void ApplicationFocused(bool isFocused) override { ActivityManager::onWindowFocusChangedEvent.Raise(isFocused); }
};

}  // namespace

void ActivityManager::Follow(Application& application) {
    application.paused.SubscribeForever([](bool isPaused) {
        if (isPaused)
            onPauseEvent.Raise();
        else
            Resume();
    });
    SceneObject::Create("ActivityManager").SurviveSceneChanges().Add<FocusListener>();
}

void ActivityManager::Resume() {
    if (ignored == 0) onResumeEvent.Raise();
    onResumeNeverIgnoredEvent.Raise();
    ignored = 0;
}

void ActivityManager::NewIntent() {
    onNewIntentEvent.Raise();
    ignored = 0;
}

void ActivityManager::OpenUrl(const std::string& url) { onOpenUrlEvent.Raise(url); }

void ActivityManager::PushIgnoreNextOnResumeEventIfNoNewIntent() { ++ignored; }
void ActivityManager::PopIgnoreNextOnResumeEventIfNoNewIntent() { FiberCtrl::Pool().Run(PopAfterOneFrame()); }
bool ActivityManager::IgnoresNextOnResumeEventIfNoNewIntent() { return ignored > 0; }
