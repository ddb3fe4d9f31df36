#include "game/samples/GiftsGallery.h"

#include "boot/ManagerRepository.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/bonusdrop/BonusDropViews.h"
#include "liveops/offers/hotstreak/HotStreakViews.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

namespace {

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
void HotStreakGallery::Win(UIEvent&) { ShowStreak(ManagerRepository::Get<PretendHotStreak>()->Progress() + 1); }
void HotStreakGallery::Lose(UIEvent&) { ShowStreak(0); }

void BonusDropGallery::Describe(Description<BonusDropGallery>& type) {
    type.Extends<UIView>()
        .Message("Find", &BonusDropGallery::Find)
        .Message("ShowMachine", &BonusDropGallery::ShowMachine);
}
void BonusDropGallery::Find(UIEvent&) {
    for (int i = 0; i < 4; ++i) ManagerRepository::Get<BonusDropManager>()->CollectDrop();
}
void BonusDropGallery::ShowMachine(UIEvent&) { UIViewManager::Instance().ShowView<BonusDropInfoView>(); }
