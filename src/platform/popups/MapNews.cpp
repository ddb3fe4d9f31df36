#include "platform/MapNews.h"

#include <chrono>

#include "base/SystemClock.h"
#include "platform/MapPopupManager.h"

namespace {

std::int64_t SecondsNow() {
    return std::chrono::duration_cast<std::chrono::seconds>(SystemClock::Now().time_since_epoch()).count();
}

}  // namespace

bool MapNews::HavePassed(int pauses) const {
    const std::int64_t passed = SecondsNow() - invitations->lastOpened;
    const std::int64_t pause = configuration->GetConfig<PopupConfig>()->HoursBetweenInvitations;
    return passed >= 3600 * pause * pauses || passed < 0;  // or the clock was set back
}

void MapNews::SetLastInvitation(std::int64_t time) {
    invitations->lastOpened = time;
    invitations.Save();
}
void MapNews::Invites() { SetLastInvitation(SecondsNow()); }
void MapNews::ShowsPresents() {
    invitations->lastPresents = invitations->lastOpened;
    invitations.Save();
}

bool MapNews::TryOpen(const std::string& button, bool mayOpen) {
    if (!mayOpen) {
        if (!Has(button)) Add(button);
        return false;
    }
    Invites();
    WereSeen(button);
    return true;
}
