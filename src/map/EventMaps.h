// Maps beside the main one, for events: docs/eventmap.md. What is on the map and who may play there is told by the
// event, which derives from the flows here.
#pragma once

#include <memory>
#include <string>

#include "levelplay/flow/ICorePlayFlow.h"
#include "map/MapFlow.h"
#include "presentation/IMapMusicOwner.h"
#include "presentation/SoundDatabase.h"
#include "runtime/SoundDefinition.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// What lies over such a map: the way out, by its button or the back key, and how long the event lasts. `LivesBar`
// stands beside it in the template.
class EventMapButtonsView : public UIView {
public:
    static void Describe(Description<EventMapButtonsView>& type);

    Event<> ExitClicked;
    std::function<std::string()> TimeLeft;  // asked in every frame

protected:
    void Update() override;

private:
    void ExitButtonClicked() { ExitClicked.Raise(); }
    Handle<UILabel> timeLeftLabel;
};

// The player stands at the farthest dot, and nobody else is there. Whenever the map comes, a level has ended, or
// another device has told of its progress, the map plays out what the event's record says; so a record is changed
// first, and shown here.
class EventMapFlow : public MapFlow, public IMapMusicOwner {
public:
    EventMapFlow(MapIdentifier map, std::shared_ptr<MapFacade> facade);

    std::optional<SagaAvatarInfo> CreateMeAvatarInfo() override {
        return SagaAvatarInfo{GetFarthestUnlockedDotIndex(), {}};
    }
    std::optional<CloudUser> GetMe() const override;
    std::vector<std::pair<CloudUser, SagaAvatarInfo>> CreateFriendsAvatarInfos() override { return {}; }
    Routine ScreenAcquired() override;
    SoundDefinition& MapMusic() const override { return SoundDatabase::Instance().eventMapMusic; }

protected:
    // The map closes when this is false, as when another device has ended the event.
    virtual bool IsRunning() const = 0;
    virtual std::string TimeLeftAsText() const = 0;
    virtual std::shared_ptr<IFlow> CreatePlayFlow(int dotIndex) = 0;  // or null; only while the event runs
    virtual Routine PlayOut(int dotToOpen) = 0;                       // or -1
    virtual void ChestTapped() {}
    // Override this if the map needs more than the exit and the time.
    virtual std::string ButtonsTemplate() const { return "Map/EventMapButtonsView"; }

    Routine AnimateProgress();  // the player's face walks on, and the dots show it

    std::shared_ptr<IFlow> CreateFlowForDot(int dotIndex) final;
    Routine AfterScreenAcquired() override;
    void AfterScreenLost() override;
    Routine PostPlayFlowSequence(int dotToOpen) final;

    Handle<EventMapButtonsView> buttons;

private:
    Subscription exitClicked, settingsSynced, chestTapped;
};

// Plays a level of such a map. A victory is told as soon as it is certain, before the cats are cheered.
class EventPlayFlow : public virtual IFlow,
                      public INextMapDot,
                      public IPlayFlowContext,
                      public std::enable_shared_from_this<EventPlayFlow> {
public:
    // Left: without a single shot, which counts neither as a defeat nor as a victory.
    enum class Outcome { Left, Lost, Won };

    explicit EventPlayFlow(LevelProxy level) : level(std::move(level)) {}

    Routine Run() override;
    int NextDotIndexToOpen() const override { return nextDotIndexToOpen; }

    bool ConsumesNormalLives() const override { return true; }
    Routine ShowVictoryScreenAndChooseAction(std::shared_ptr<ILevelAttempt>,
                                             EnumeratorResult<PostLevelPlayedAction>) override {
        return {};
    }
    std::string GetLevelDescriptionForEndUser() const override;
    virtual int LevelsAtStake() const { return 0; }  // won before this one, and lost with it

protected:
    virtual void Started() {}                                                            // an attempt
    virtual void Ended(Outcome outcome, const ILevelAttempt& attempt) = 0;               // each attempt, once
    virtual Routine ShowEnd(std::shared_ptr<ILevelAttempt> /*attempt*/) { return {}; }   // over its level
    virtual Routine AfterLevels(std::shared_ptr<ILevelAttempt> /*last*/) { return {}; }  // null when none was played

    const LevelProxy& Level() const { return level; }

    int nextDotIndexToOpen = 0;

private:
    LevelProxy level;
    std::shared_ptr<ICorePlayFlow> playFlow;
};
