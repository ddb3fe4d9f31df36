#include "game/boot/PuzzleGameImplementation.h"

#include "boot/GameEventManager.h"
#include "cloud/sync/CloudSynchronizationHandler.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "platform/ActivityManager.h"
#include "shop/IPurchaseFlow.h"
#include "ui/UIViewManager.h"

namespace {

class PuzzleGameImplementation final : public PuzzleGame::IPuzzleGame,
                                       public PuzzleGame::IPlayerState,
                                       public PuzzleGame::IUserSettings {
public:
    explicit PuzzleGameImplementation(const BuildResults& results)
        : progression(results.Get<IMainProgression>()),
          inventory(results.Get<IInventoryManager>()),
          payingUser(results.Get<InAppPurchase::IUser>()),
          settings(results.Get<::IUserSettings>()),
          synchronization(results.Get<ICloudSynchronizationHandler>()) {
        gameEvent = results.Get<IGameEventManager>()->onGameEvent.Subscribe([this](const GameEvent& event) {
            if (event.type != GameEventType::MainLevelCompletedFirstTime) return;
            if (const auto* level = event.context.As<LevelProxy>()) levelFlow.LevelUnlocked.Raise(*level);
        });
        resumed =
            ActivityManager::onResumeEvent.Subscribe([this] { syncPoints.OnApplicationWillEnterForeground.Raise(); });
        faded = UIViewManager::Instance().onFadedToBlack.Subscribe([this] { syncPoints.OnFadedToBlack.Raise(); });
    }

    const IPlayerState& PlayerState() const override { return *this; }
    IDialogViewProvider& DialogViews() override { return dialogs; }
    PuzzleGame::IUserSettings& UserSettings() override { return *this; }

    int FarthestUnlockedLevelIndex() const override { return progression->GetFarthestUnlockedLevelIndex(); }
    int FarthestUnlockedLevelHumanNumber() const override { return progression->GetFarthestUnlockedLevelHumanNumber(); }
    int FarthestCompletedLevelHumanNumber() const override {
        return progression->GetFarthestCompletedLevelHumanNumber();
    }
    bool IsPayingUser() const override { return payingUser->IsPayingUser(); }
    bool IsVIP() const override { return settings->GetSettings<PublicUserSettings>().userIsVip; }
    int Lives() const override { return inventory->Lives(); }

    void SaveLocalAndSyncCloud() override {
        SaveLocal();
        synchronization->SynchronizeCloud();
    }
    void SaveLocal() override { settings->SaveLocalSettings(); }

private:
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<InAppPurchase::IUser> payingUser;
    std::shared_ptr<::IUserSettings> settings;
    std::shared_ptr<ICloudSynchronizationHandler> synchronization;
    DialogViewProvider dialogs;
    Subscription gameEvent, resumed, faded;
};

}  // namespace

std::shared_ptr<PuzzleGame::IPuzzleGame> MakePuzzleGame(const BuildResults& results) {
    return std::make_shared<PuzzleGameImplementation>(results);
}
