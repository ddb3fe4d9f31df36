#pragma once

#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/eventmaps/quest/DailyQuestSagaView.h"
#include "map/EventEntrance.h"
#include "map/EventMaps.h"
#include "platform/MapPopupManager.h"

// The screen of the daily quest. Whenever it comes, all that has happened since the last time is played out: presents,
// missed days, friends who went on. Then the player plays the quest of the day, or leaves.
class DailyQuestMapFlow final : public virtual IFlow,
                                public IFullScreenOwner,
                                public IMapMusicOwner,
                                public std::enable_shared_from_this<DailyQuestMapFlow> {
public:
    DailyQuestMapFlow(std::shared_ptr<DailyQuest> quest, std::shared_ptr<MapFacade> maps)
        : quest(std::move(quest)), maps(std::move(maps)) {}

    Routine Run() override;
    Routine ScreenAcquired() override;
    void ScreenLost() override;
    SoundDefinition& MapMusic() const override { return SoundDatabase::Instance().eventMapMusic; }

private:
    enum class FlowAction { None, Play, Claim, Close };

    Routine Checkin();
    Routine ClaimReward();
    bool BeginNextChallenge();  // begins the next one if this one is over
    Routine Play();

    std::shared_ptr<DailyQuest> quest;
    std::shared_ptr<MapFacade> maps;
    Handle<DailyQuestSagaView> view;
    std::vector<Subscription> clicked;
    FlowAction nextFlowAction = FlowAction::None;
};

// Plays the level of the day.
class DailyQuestPlayFlow final : public EventPlayFlow {
public:
    explicit DailyQuestPlayFlow(std::shared_ptr<DailyQuest> quest)
        : EventPlayFlow(quest->CurrentQuestLevel()), quest(std::move(quest)) {}

    bool ConsumesNormalLives() const override { return false; }
    // The player can try again, unless he has won the level on another device meanwhile.
    bool AllowRetries() const override { return quest->CurrentQuestIndex() == Level().Index(); }
    std::string GetLevelDescriptionForEndUser() const override;

protected:
    void Ended(Outcome outcome, const ILevelAttempt& attempt) override;
    Routine AfterLevels(std::shared_ptr<ILevelAttempt> last) override;

private:
    std::shared_ptr<DailyQuest> quest;
};

// Tells the player on the map when he has come far enough for the daily quest, and leads him there. For players who
// were past that level already, a challenge begins unannounced.
class DailyQuestUnlockPopup final : public IMapPopup {
public:
    DailyQuestUnlockPopup(std::shared_ptr<DailyQuest> quest, std::shared_ptr<IMainProgression> progression,
                          std::shared_ptr<MapFacade> maps)
        : quest(std::move(quest)), progression(std::move(progression)), maps(std::move(maps)) {}

    std::string_view Name() const override { return "DailyQuestUnlockPopup"; }
    void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) override;

private:
    bool IsUnlockedBy(int levelIndex) const;
    static Routine ShowUnlockPopup(std::shared_ptr<DailyQuest> quest, std::shared_ptr<MapFacade> maps);

    std::shared_ptr<DailyQuest> quest;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<MapFacade> maps;
};

class DailyQuestEntrance final : public IEventEntrance {
public:
    DailyQuestEntrance(std::shared_ptr<DailyQuest> quest, std::shared_ptr<MapFacade> maps)
        : quest(std::move(quest)), maps(std::move(maps)) {}

    std::string_view Row() const override { return "DailyQuest"; }
    bool IsUnlocked() const override { return quest->IsChallengeAvailable(); }
    std::string Status() const override;
    bool WantsAttention() const override { return quest->WantsAttention(); }
    void Open() override;

private:
    std::shared_ptr<DailyQuest> quest;
    std::shared_ptr<MapFacade> maps;
};
