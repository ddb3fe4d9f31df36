#pragma once

#include <memory>

#include "ads/Placements.h"
#include "boot/GameEventManager.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "map/FlowFactory.h"
#include "map/GateManager.h"
#include "map/MainLevelFlow.h"
#include "platform/GameSessions.h"
#include "platform/MapPopupManager.h"
#include "presentation/IMapMusicOwner.h"

class ISynchronizationEvents;
class MainMapButtonsView;

// Tells the story to new players, in place of the first level.
class IStoryIntroProvider {
public:
    virtual ~IStoryIntroProvider() = default;
    virtual std::shared_ptr<IFlow> CreateStoryFlow() = 0;
};
class StoryFlowProvider final : public IStoryIntroProvider {
public:
    std::shared_ptr<IFlow> CreateStoryFlow() override;
};

struct MainMapServices {
    std::shared_ptr<MapFacade> facade;
    MainLevelServices levels;
    std::shared_ptr<GateManager> gates;
    std::shared_ptr<IMapPopupManager> popups;
    std::shared_ptr<IGameSessionManager> sessions;
    std::shared_ptr<IPlacementRunner> placements;
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IAccount> account;              // may be null
    std::shared_ptr<IGameEventManager> gameEvents;  // may be null
    std::shared_ptr<IStoryIntroProvider> story;     // may be null
    std::function<void()> deliverCloudData;         // called as the map loads: what servers have sent takes effect now
    std::shared_ptr<ISynchronizationEvents> synchronization;  // may be null
};

// The home of the game. Players come here after every level, see how far they are, and go on.
class MainMapFlow final : public MapFlow, public IMapMusicOwner {
public:
    explicit MainMapFlow(MainMapServices services);

    int GetFarthestUnlockedDotIndex() const override;
    std::optional<SagaAvatarInfo> CreateMeAvatarInfo() override {
        return SagaAvatarInfo{GetFarthestUnlockedDotIndex(), {}};
    }
    std::optional<CloudUser> GetMe() const override {
        return services.account ? services.account->GetCloudUser() : std::nullopt;
    }
    std::vector<std::pair<CloudUser, SagaAvatarInfo>> CreateFriendsAvatarInfos() override;
    Routine ScreenAcquired() override;

protected:
    std::optional<int> MaxAvailableLevel() const override;
    std::shared_ptr<IFlow> CreateFlowForDot(int dotIndex) override;
    Routine PostPlayFlowSequence(int dotToOpen) override;
    Routine AfterScreenAcquired() override;
    void AfterScreenLost() override;
    void OnApplicationWillEnterForeground() override;

private:
    void Synchronize();
    bool AreFacesToWalk();
    void SettingsSynced();
    void RunWhatIsDue();
    Routine RunWhenFree();
    bool IsOnTop() const;
    bool IsCovered() const;
    bool IsNewsOpen() const;
    EnumeratorResult<PopupResult> SeenAlready() const;
    bool IsBeginner() const { return GetFarthestUnlockedDotIndex() <= 1 && services.story; }  // not held up by anything
    int DotForStars() const;  // -1 while there are levels to win, and when no star is missing
    void ShowProgress();
    void ShowNextLevel();

    MainMapServices services;
    Handle<MainMapButtonsView> buttonsView;
    Subscription playClicked, gotFocus, viewOpened;
    bool needFocusAfterSyncedSettings = false;  // another player has signed in
    std::shared_ptr<Fiber> whenFree = std::make_shared<Fiber>();
    // What has happened since the last sequence, and is still to be handled.
    bool isDueHere = false;  // the sequence itself, though he has stayed on the map
    bool wasAway = false, hasSchedule = false;
    bool waitsForSchedule = true;  // the first one of the session
    bool hasSeenWindow = false;    // since he came to the map, or news that was open when he came back
    std::vector<Subscription> subscriptions;
};

class MainMapFlowFactory final : public IMainMapFlowFactory {
public:
    explicit MainMapFlowFactory(MainMapServices services) : services(std::move(services)) {}
    std::shared_ptr<MainMapFlow> CreateMainMapFlow() const override { return std::make_shared<MainMapFlow>(services); }

private:
    MainMapServices services;
};
