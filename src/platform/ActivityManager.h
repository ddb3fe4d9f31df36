#pragma once

#include <string>

#include "base/Event.h"

class Application;

// What happens to the application from outside: it comes back to the front, is opened by a link, loses the focus. A
// module that opens a system screen of its own, such as a purchase, says so first; the return from there is then no
// resume.
namespace ActivityManager {

inline Event<> onPauseEvent;
inline Event<> onResumeEvent;
inline Event<> onResumeNeverIgnoredEvent;
inline Event<> onNewIntentEvent;
inline Event<std::string> onOpenUrlEvent;
inline Event<bool> onWindowFocusChangedEvent;

// Raises these events from now on when the application's window is hidden, shown or focused.
void Follow(Application& application);

void Resume();
// Called when a link or a notification brings the game to the front; the resume event that follows is raised in any
// case.
void NewIntent();
void OpenUrl(const std::string& url);

void PushIgnoreNextOnResumeEventIfNoNewIntent();
void PopIgnoreNextOnResumeEventIfNoNewIntent();  // takes effect one frame later
bool IgnoresNextOnResumeEventIfNoNewIntent();

}  // namespace ActivityManager

class IActivityResumeHandler {
public:
    virtual ~IActivityResumeHandler() = default;
    virtual void PushIgnoreNextOnResumeEvent() = 0;
    virtual void PopIgnoreNextOnResumeEvent() = 0;
};

class ActivityResumeHandler final : public IActivityResumeHandler {
public:
    void PushIgnoreNextOnResumeEvent() override { ActivityManager::PushIgnoreNextOnResumeEventIfNoNewIntent(); }
    void PopIgnoreNextOnResumeEvent() override { ActivityManager::PopIgnoreNextOnResumeEventIfNoNewIntent(); }
};
