#include "notifications/AskForNotificationSystemBuilder.h"

#include "boot/BuilderOf.h"
#include "engine/assets/Resources.h"
#include "notifications/asking/AskForNotificationView.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr std::string_view acceptedKey = "AskForNotificationManager|AcceptedNotification",
                           lastLevelKey = "AskForNotifications|LastLevelUsedForNotification";

struct AskForNotificationConfig {
    int LevelRequired = 0, RepeatStep = 0;  // how many levels later the player is asked again; 0: nobody is asked
    static void Describe(auto& type) {
        type.With(ConfigProvider{"AskForNotifications"})
            .Json("LevelRequired", &AskForNotificationConfig::LevelRequired)
            .Json("RepeatStep", &AskForNotificationConfig::RepeatStep);
    }
};

class AskForNotificationController final : public IPlacementRunnableNoBreak {
public:
    AskForNotificationController(std::shared_ptr<IMainProgression> progression,
                                 std::shared_ptr<IConfigurationManager> configuration,
                                 std::shared_ptr<IPushNotification> push,
                                 std::shared_ptr<LocalNotifications::IScheduler> reminders,
                                 std::shared_ptr<MapNews> news)
        : progression(std::move(progression)),
          config(std::move(configuration)),
          push(std::move(push)),
          reminders(std::move(reminders)),
          news(std::move(news)) {}

    std::string ID() const override { return "AskForNotificationsPopup"; }

    Routine Run(std::shared_ptr<IPlacementViewMediator> views) override {
        if (!news->MayInvite() || !ShouldShow(progression->GetFarthestUnlockedLevelHumanNumber())) co_return;
        news->Invites();
        const UIViewState view =
            views->ShowViewInstance(Resources::Clone("AskForNotification/AskForNotificationView").Need<UIView>());
        co_yield view.WaitForClose();
        if (view.ClosingNumber() != 1) co_return;
        VantrelPlayerPrefs::SetBool(acceptedKey, true);
        // He may have switched them off in the settings.
        reminders->EnableNotifications();
        push->EnableSubscription();
    }

private:
    bool ShouldShow(int level) const {
        const auto [levelRequired, repeatStep] = *config.Get();
        if (VantrelPlayerPrefs::GetBool(acceptedKey) || push->IsRegisteredForNotifications() || level < levelRequired ||
            repeatStep < 1)
            return false;
        // Each level counts once, whether the player is asked there or not.
        if (level == VantrelPlayerPrefs::GetInt(lastLevelKey)) return false;
        VantrelPlayerPrefs::SetInt(lastLevelKey, level);
        return (level - levelRequired) % repeatStep == 0;
    }

    std::shared_ptr<IMainProgression> progression;
    ConfigGetter<AskForNotificationConfig> config;
    std::shared_ptr<IPushNotification> push;
    std::shared_ptr<LocalNotifications::IScheduler> reminders;
    std::shared_ptr<MapNews> news;
};

}  // namespace

AskForNotificationSystem AskForNotificationSystemBuilder::Build() {
    const auto& [progression, configuration, placements, push, reminders, news] = needed;
    // The player may have agreed when the service didn't exist yet.
    if (VantrelPlayerPrefs::GetBool(acceptedKey)) push->RegisterForPush();
    // The player is asked only because of messages. Reminders don't need his permission, and can be switched off in the
    // settings.
    if (push->IsSupported())
        placements->RegisterRunnable(
            std::make_shared<AskForNotificationController>(progression, configuration, push, reminders, news),
            PlacementIdentifier::PreAnimateAvatar, PlacementBehavior::Unskippable);
    return {};
}
template BuilderInfo BuilderOf<AskForNotificationSystemBuilder>();
