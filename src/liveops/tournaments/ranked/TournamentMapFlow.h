// The map of the tournament with its six levels, and what leads there.
#pragma once

#include "liveops/tournaments/ranked/ResultViews.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "map/EventMaps.h"
#include "map/MapDot.h"
#include "platform/MapPopupManager.h"

// A level of the tournament: what the player has reached there, or a lock.
class TournamentDot final : public MapDot {
public:
    static void Describe(Description<TournamentDot>& type);
    void UpdateUI() override;

protected:
    void Enabled() override;
    void Disabled() override { stateUpdated.End(); }

private:
    Handle<UILabel> scoreLabel;
    std::vector<Handle<SceneObject>> stars;
    Handle<UISprite> bubble;
    Handle<SceneObject> enabledRoot, disabledRoot, wonRoot, nextRoot;  // the last two lie in the first
    Subscription stateUpdated;
};

// What lies over that map: how the player stands, and whom he can overtake next.
class TournamentViewButtons final : public EventMapButtonsView {
public:
    static void Describe(Description<TournamentViewButtons>& type);

    // Raised again and again while the player plays in none: it is over, or he has signed out.
    Event<> Ended;

protected:
    void ViewWillAppear() override;
    void ViewGotFocus() override { hasFocus = true; }
    void ViewLostFocus() override { hasFocus = false; }
    void Disabled() override;
    void Update() override;

private:
    void UpdateUI();
    Routine KeepUpToDate();
    void ShowRankRewardsClicked();
    void LeaderboardClicked();

    std::vector<Handle<SceneObject>> standing;  // shown only after the player has joined
    Handle<UILabel> totalScore, rivalScore, rivalTitle, rankName;
    Handle<UIInstantiator> rivalPortrait;
    Handle<UISprite> medal;
    bool hasFocus = false;
    Subscription stateUpdated;
    std::shared_ptr<Fiber> updates = std::make_shared<Fiber>();
};

class TournamentMapFlow final : public EventMapFlow {
public:
    TournamentMapFlow(std::shared_ptr<MapFacade> facade, std::shared_ptr<Tournament> tournament)
        : EventMapFlow("Tournament", std::move(facade)), tournament(std::move(tournament)) {}

    int GetFarthestUnlockedDotIndex() const override { return tournament->GetHighestUnlockedLevel(); }

protected:
    bool IsRunning() const override { return true; }  // the map stays after the end, which it plays out itself
    std::string TimeLeftAsText() const override { return tournament->GetTimeRemainingForTournamentAsString(); }
    std::string ButtonsTemplate() const override { return "Tournaments/TournamentViewButtons"; }
    void AfterScreenLost() override;
    Routine PlayOut(int dotToOpen) override;
    std::shared_ptr<IFlow> CreatePlayFlow(int dotIndex) override;

private:
    std::shared_ptr<Tournament> tournament;
    Subscription ended, updated;
};

// Announces tournaments once, with a present of tickets, and leads to their map. That is nothing without the backend:
// so it is asked at each visit, and the news waits for the next one after an answer. Later it is asked once about each
// player, who may have a prize from another device, or from before he signed out: then the events button tells of it.
class TournamentPopup final : public IMapPopup {
public:
    TournamentPopup(std::shared_ptr<Tournament> tournament, Callback openMap)
        : tournament(std::move(tournament)), openMap(std::move(openMap)) {}

    std::string_view Name() const override { return "TournamentPopup"; }
    std::string_view OtherName() const override { return "ITournament"; }
    void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) override;

private:
    static Routine Announce(std::shared_ptr<Tournament> tournament, Callback openMap);
    static Routine Ask(std::shared_ptr<Tournament> tournament, std::shared_ptr<bool> hasAnswered,
                       std::shared_ptr<std::optional<std::string>> answeredFor);

    std::shared_ptr<Tournament> tournament;
    Callback openMap;
    std::shared_ptr<bool> hasAnswered = std::make_shared<bool>(false);
    std::shared_ptr<std::optional<std::string>> answeredFor = std::make_shared<std::optional<std::string>>();
    std::shared_ptr<Fiber> asking = std::make_shared<Fiber>();
};
