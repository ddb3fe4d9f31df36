#include "lobby/AchievementsViews.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/UserSettings.h"
#include "engine/app/Time.h"
#include "inventory/IInventoryManager.h"
#include "platform/L.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"

namespace {

std::shared_ptr<IAchievementsManager> Manager() { return ManagerRepository::Get<IAchievementsManager>(); }

void ShowIcon(UISprite& icon, const AchievementAsset& achievement) {
    if (!achievement.iconAtlas) return;
    icon.SetAtlas(achievement.iconAtlas);
    icon.SetSpriteName(achievement.iconSpriteName);
}

}  // namespace

// ---- A row

void AchievementItem::Describe(Description<AchievementItem>& type) {
    type.Extends<Component>()
        .Field("title", &AchievementItem::title)
        .Field("description", &AchievementItem::description)
        .Field("progress", &AchievementItem::progress)
        .Field("progressBar", &AchievementItem::progressBar)
        .Field("rewardGrid", &AchievementItem::rewardGrid)
        .Field("amountLabel", &AchievementItem::amountLabel);
    type.Field("RewardPivot", &AchievementItem::RewardPivot)
        .Field("ClaimButton", &AchievementItem::ClaimButton)
        .Field("CheckMark", &AchievementItem::CheckMark)
        .Field("StampEffect", &AchievementItem::StampEffect)
        .Field("stampCurve", &AchievementItem::stampCurve);
    type.Field("paper", &AchievementItem::paper)
        .Field("medal", &AchievementItem::medal)
        .Field("icon", &AchievementItem::icon)
        .Message("ClaimClicked", &AchievementItem::ClaimClicked);
}

void AchievementItem::Initialize(std::shared_ptr<AchievementAsset> shown) {
    achievement = std::move(shown);
    reward = Manager()->GetRewardForAchievement(*achievement);
    if (!reward.Rewards.empty()) {
        rewardGrid->Initialize(reward.Rewards, true);
        amountLabel->SetText(std::to_string(reward.Rewards.front().Amount));
    }
    title->SetText(achievement->FormattedTitle());
    description->SetText(achievement->FormattedDescription());
    ShowIcon(*icon, *achievement);
    const bool isCompleted = Manager()->IsAchievementCompleted(*achievement);
    ShowProgress(isCompleted);
    ShowState(isCompleted, Manager()->IsAchievementClaimed(*achievement));
}

void AchievementItem::ShowProgress(bool isCompleted) {
    const int done = Manager()->GetAchievementProgress(*achievement), threshold = achievement->objectiveThreshold;
    const bool isExact = achievement->thresholdType == AchievementAsset::ThresholdType::ValueInSingleEventExact;
    float share = 1;
    if (isCompleted) {
        progress->SetText(L::Get("Completed"));
    } else if (isExact) {  // there is no half of it
        progress->SetText("0/1");
        share = 0;
    } else {
        progress->SetText(fmt::format("{}/{}", L::FormatNumber(done), L::FormatNumber(threshold)));
        share = static_cast<float>(done) / static_cast<float>(threshold);
    }
    progressBar->fillAmount = std::clamp(share, 0.0f, 1.0f);
    progressBar->Get<UISprite>()->SetSpriteName(isCompleted ? "meter-full" : "meter-fill");
}

void AchievementItem::ShowState(bool isCompleted, bool isClaimed) {
    RewardPivot->SetActive(!(isCompleted && isClaimed) && !reward.Rewards.empty());
    CheckMark->SetActive(isClaimed);
    ClaimButton->SetActive(isCompleted && !isClaimed);
    paper->SetSpriteName(!isCompleted ? "row" : isClaimed ? "row-done" : "row-ready");
    medal->SetSpriteName(isCompleted ? "medal" : "medal-plain");
}

Routine AchievementItem::AnimateRewards() {
    CheckMark->SetActive(false);
    ClaimButton->SetActive(false);
    co_yield rewardGrid->Animate(false, false);
    ShowCheckMark();
}

void AchievementItem::ShowCheckMark() { checkMarkFiber->Start(AnimCheckMark()); }

Routine AchievementItem::AnimCheckMark() {
    ShowState(true, true);
    StampEffect->SetActive(true);
    return FiberAnimation::ScaleTransform(CheckMark, vec3(0.7f), vec3(1), stampCurve, 0.3f);
}

// ---- The list

void AchievementsView::Describe(Description<AchievementsView>& type) {
    type.Extends<UIView>()
        .Field("elementPrefab", &AchievementsView::elementPrefab)
        .Field("itemList", &AchievementsView::itemList)
        .Message("ButtonExitClicked", &UIView::CloseWith<0>);
}

// What can be claimed comes first, then what is nearest to its end, and at last what is over.
void AchievementsView::UpdateTable() {
    const auto manager = Manager();
    const auto rank = [&](const std::shared_ptr<AchievementAsset>& achievement) {
        if (manager->IsAchievementCompleted(*achievement))
            return manager->IsAchievementClaimed(*achievement) ? 1.0f : -2;
        if (achievement->thresholdType == AchievementAsset::ThresholdType::ValueInSingleEventExact) return 0.0f;
        return -static_cast<float>(manager->GetAchievementProgress(*achievement)) /
               static_cast<float>(achievement->objectiveThreshold);
    };
    auto sorted = manager->GetAllAchievements();
    std::ranges::stable_sort(sorted, {}, rank);

    claims.clear();
    auto& panel = *itemList->GetInTree<UIListPanel>(true);
    panel.BeginAdding();
    for (const auto& achievement : sorted) {
        SceneObject& object = SceneObject::Clone(*elementPrefab);
        object.SetName(achievement->Id());
        panel.AddToContent(object.Need<UIElement>());
        auto& item = object.Need<AchievementItem>();
        claims.push_back(item.OnClaimClick.Subscribe([this](AchievementItem& clicked) {
            if (claimFiber->IsTerminated()) claimFiber->Start(ClaimReward(&clicked));
        }));
        item.Initialize(achievement);
    }
    panel.EndAdding();
}

Routine AchievementsView::ClaimReward(Handle<AchievementItem> item) {
    if (Manager()->IsAchievementClaimed(*item->Achievement())) {  // on another device, since the list was filled
        item->ShowCheckMark();
        co_return;
    }
    const HeldInput held;
    // The reward is given and marked as claimed in one step, so the player gets it once, whenever the game is closed.
    const bool isGiven = ManagerRepository::Get<IInventoryManager>()->AddPresent(
        "achievement/" + item->Achievement()->Id(), item->Reward().Rewards, "achievements");
    Manager()->ClaimAchievement(*item->Achievement());
    if (const auto settings = ManagerRepository::Find<IUserSettings>()) settings->SyncUserSettings();
    if (isGiven)
        co_yield item->AnimateRewards();
    else
        item->ShowCheckMark();
}

// ---- The notice

void AchievementsNotificationView::Describe(Description<AchievementsNotificationView>& type) {
    type.Extends<UIView>()
        .Field("title", &AchievementsNotificationView::title)
        .Field("subtitle", &AchievementsNotificationView::subtitle)
        .Field("icon", &AchievementsNotificationView::icon)
        .Field("particles", &AchievementsNotificationView::particles);
}

void AchievementsNotificationView::ViewLoad(const ViewParameters&) {
    title->SetText(L::Get("Achievement Unlocked"));
    if (const auto* unlocked = Parameter<std::shared_ptr<AchievementAsset>>(0)) {
        subtitle->SetText((*unlocked)->FormattedTitle());
        ShowIcon(*icon, **unlocked);
    }
    particles->Play();
    animFiber->Start(FiberHelper::RunParallel({Timeline(), CycleColors(title, 4)}));
}

// A tap that makes the end of a level quick leaves time to read it.
Routine AchievementsNotificationView::Timeline() {
    co_yield FiberHelper::WaitForRealtime(3);
    particles->Stop();
    co_yield FiberHelper::WaitForRealtime(1);
    Close(0);
}

Routine AchievementsNotificationView::CycleColors(Handle<UIWidget> widget, float duration) {
    for (; duration > 0; duration -= Time::Delta()) {
        const double a = 10 * Time::Now();
        const auto glow = [](double wave) { return 0.8f + 0.2f * static_cast<float>(wave); };
        widget->SetColor({glow(std::sin(0.9 * (a + 10))), glow(std::sin(-1.5 * a)), glow(std::cos(1.2 * a)), 1});
        co_yield NextFrame{};
    }
}
