// Notices on the player's desktop: now, or at a set time, when the game is closed or minimised by then. A click on one
// opens the game. They are gone when he comes back to it.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/DateTime.h"
#include "base/Event.h"

class Application;

struct DesktopNotice {
    std::string id;                // a new notice replaces one with the same id
    std::string title, text;       // without a title, the game's name
    std::optional<DateTime> when;  // in UTC; nothing: now
    std::optional<DateTime> end;   // in UTC; from then on nobody needs it, and it is taken away or never shown
    std::string link;              // the link with which a click opens the game
};

class IDesktopNotices {
public:
    virtual ~IDesktopNotices() = default;
    virtual bool IsSupported() const = 0;
    virtual void Show(DesktopNotice notice) = 0;
    virtual void Cancel(std::string_view id) = 0;  // whether the notice is already shown or still scheduled
    virtual void CancelAll() = 0;

    Event<std::string> failed;  // with the text of the notice that the desktop has refused
};

class NoDesktopNotices final : public IDesktopNotices {
public:
    bool IsSupported() const override { return false; }
    void Show(DesktopNotice) override {}
    void Cancel(std::string_view) override {}
    void CancelAll() override {}
};

// Ends this program, and shows a notice in its place until the player has closed it: for a game that can't start. A
// click starts the game again. Returns only where that is impossible.
void TurnIntoNotice(const std::string& text);

// Without effect in a trial, which must not call the player back, and where no session manager keeps the time.
std::shared_ptr<IDesktopNotices> MakeDesktopNotices(Application& application);
