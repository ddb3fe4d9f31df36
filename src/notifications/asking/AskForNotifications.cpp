#include "notifications/AskForNotificationSystemBuilder.h"

#include "boot/BuilderOf.h"
#include "engine/assets/Resources.h"
#include "notifications/asking/AskForNotificationView.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr std::string_view acceptedKey = "AskForNotificationManager|AcceptedNotification",
                           lastLevelKey = "AskForNotifications|LastLevelUsedForNotification";

struct AskForNotificationConfig {
    int LevelRequired = 0, RepeatStep = 0;  // levels until he is asked again; 0: nobody is asked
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
                                 std::shared_ptr<IPushNotification> push)
        : progression(std::move(progression)), config(std::move(configuration)), push(std::move(push)) {}

    std::string ID() const override { return "AskForNotificationsPopup"; }

    Routine Run(std::shared_ptr<IPlacementViewMediator> views) override {
        if (!ShouldShow(progression->GetFarthestUnlockedLevelHumanNumber())) co_return;
        const SceneObject* prefab = Resources::LoadTemplate("AskForNotification/AskForNotificationView");
        const UIViewState view = views->ShowViewFromPrefab(prefab->Need<UIView>());
        co_yield view.WaitForClose();
        if (view.ClosingNumber() != 1) co_return;
        VantrelPlayerPrefs::SetBool(acceptedKey, true);
        push->RegisterForPush();
    }

private:
    bool ShouldShow(int level) const {
        const auto [levelRequired, repeatStep] = *config.Get();
        if (VantrelPlayerPrefs::GetBool(acceptedKey) || push->IsRegisteredForNotifications() || level < levelRequired ||
            repeatStep < 1)
            return false;
        // Each level counts once, whether he is asked there or not.
        if (level == VantrelPlayerPrefs::GetInt(lastLevelKey)) return false;
        VantrelPlayerPrefs::SetInt(lastLevelKey, level);
        return (level - levelRequired) % repeatStep == 0;
    }

    std::shared_ptr<IMainProgression> progression;
    ConfigGetter<AskForNotificationConfig> config;
    std::shared_ptr<IPushNotification> push;
};

}  // namespace

AskForNotificationSystem AskForNotificationSystemBuilder::Build() {
    const auto& [progression, configuration, placements, push] = needed;
    // He may have said yes when there was no such service yet.
    if (VantrelPlayerPrefs::GetBool(acceptedKey)) push->RegisterForPush();
    // Reminders come without his yes, and are switched off in the settings: nobody is asked because of them.
    if (push->IsSupported())
        placements->RegisterRunnable(std::make_shared<AskForNotificationController>(progression, configuration, push),
                                     PlacementIdentifier::PreAnimateAvatar, PlacementBehavior::Unskippable);
    return {};
}
template BuilderInfo BuilderOf<AskForNotificationSystemBuilder>();
