/*
 * Lets gifts and offers be tried by tapping: a winning streak, drops to collect, and the days of a
 * VIP program. Each click changes the state held by a manager or the settings where that is
 * needed, and then opens the matching view. The galleries keep no state of their own, so what one
 * tap did is still there for the next.
 */
#include "game/samples/GiftsGallery.h"

#include "boot/ManagerRepository.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/VipManager.h"
#include "liveops/offers/bonusdrop/BonusDropViews.h"
#include "liveops/offers/hotstreak/HotStreakViews.h"
#include "liveops/offers/vip/VipViews.h"
#include "ui/UIViewManager.h"

namespace {

// The wins are written to the shared streak before the view opens, as its input is taken from
// there. The remaining time is passed as a function, so the view can ask for it again.
void ShowStreak(int wins) {
    const auto streak = ManagerRepository::Get<PretendHotStreak>();
    streak->standing.wins = wins;
    UIViewManager::Instance().ShowView<HotStreakProgressView>(
        HotStreakProgressView::Input{streak->standing, [streak] { return streak->SecondsLeft(); }});
}

}  // namespace

void HotStreakGallery::Describe(Description<HotStreakGallery>& type) {
    type.Extends<UIView>().Message("Win", &HotStreakGallery::Win).Message("Lose", &HotStreakGallery::Lose);
}
// Progress returns the wins stored last, so each tap goes one further: after 2 it shows 3. Lose
// starts over at 0.
void HotStreakGallery::Win() { ShowStreak(ManagerRepository::Get<PretendHotStreak>()->Progress() + 1); }
void HotStreakGallery::Lose() { ShowStreak(0); }

void BonusDropGallery::Describe(Description<BonusDropGallery>& type) {
    type.Extends<UIView>()
        .Message("Find", &BonusDropGallery::Find)
        .Message("ShowMachine", &BonusDropGallery::ShowMachine);
}
void BonusDropGallery::Find() {
    // One tap collects four drops, so the count grows quickly.
    for (int i = 0; i < 4; ++i) ManagerRepository::Get<BonusDropManager>()->CollectDrop();
}
void BonusDropGallery::ShowMachine() { UIViewManager::Instance().ShowView<BonusDropInfoView>(); }

void VipGallery::Describe(Description<VipGallery>& type) {
    type.Extends<UIView>()
        .Message("ShowProgram", &VipGallery::ShowProgram)
        .Message("PassDay", &VipGallery::PassDay)
        .Message("ShowUnlocked", &VipGallery::ShowUnlocked)
        .Message("ShowLocked", &VipGallery::ShowLocked);
}
void VipGallery::ShowProgram() {
    const auto progression = ManagerRepository::Get<IMainProgression>();
    // Levels are completed up to the one that the program requires, and this must come before the
    // program is shown.
    progression->Developer_CompleteLevels(ManagerRepository::Get<VipManager>()->Config()->LevelRequiredForVip, 2,
                                          false);
    ManagerRepository::Get<VipManager>()->ShowProgram();
}
void VipGallery::PassDay() {
    // Instead of moving the clock, the day of the last consumed bonus is set back by one, from 10
    // to 9 for example. Measured from there, one more day has passed, and each tap adds another.
    --ManagerRepository::Get<IUserSettings>()->GetSettings<VipState>().LatestConsumedBonusDayId;
    ManagerRepository::Get<VipManager>()->ShowProgram();
}
// This view and the next open directly, whatever the state of the program.
void VipGallery::ShowUnlocked() { UIViewManager::Instance().ShowView<VipProgramUnlockedView>(); }
void VipGallery::ShowLocked() { UIViewManager::Instance().ShowView<VipProgramNotSubscriberView>(); }
