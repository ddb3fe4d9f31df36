#pragma once

#include <optional>
#include <vector>

#include "base/Curve.h"
#include "cloud/sync/Leaderboards.h"
#include "levels/LevelProxy.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIListPanels.h"

// A player and his points. Players who aren't known get a name and a face that stay theirs.
class HighscoreCell final : public Component {
public:
    static void Describe(Description<HighscoreCell>& type);
    void Initialize(const CloudScore& score, int rank);
    void ShowRank(int rank);
    Routine WearCrown();  // for a moment, whatever the rank

private:
    Handle<UILabel> scoreLabel, nameLabel;
    Handle<UIInstantiator> portrait;            // the block Portrait
    Handle<SceneObject> numberOneRoot, meRoot;  // each may be missing
    std::string name;
    bool isMe = false;
    std::vector<Handle<SceneObject>> crowns;  // of the first ones
    Handle<SceneObject> crownOfWinner;
    Curve crowning;  // of its scale
};

// The strip with the scores of a level. Between them it offers to ask friends to play along.
class HighscorePanel final : public Component {
public:
    static void Describe(Description<HighscorePanel>& type);

    // Whether the strip has scores to show, or can offer to ask friends.
    static bool IsAvailable(const LevelProxy& level);
    void Initialize(LevelProxy shownLevel);

    Event<> UIUpdated;      // other scores are there
    Event<> Gone;           // there is nothing to show: its room is free
    bool isWatched = true;  // whether the player sees the strip; only then do players change their places

protected:
    void Destroyed() override { fiber->Terminate(), friendsFiber->Terminate(); }

private:
    void FacebookPlayWithFriendsClicked();
    void ButtonAskOther();

    void ShowPage();
    Routine FetchScores();
    Routine InviteFriends();
    void UpdateUI(const std::vector<CloudScore>& scores);
    Routine Overtake();
    void ShowConnectionError();
    bool AddAskFriendsCell();  // false while nobody can be asked

    Handle<UIListPanel> list;
    Handle<SceneObject> elementTemplate, inviteOthersTemplate;
    Handle<SceneObject> loadingPivot, connectingErrorPivot, playWithFriendsPivot, noScoresYet;
    Handle<UILabel> connectionErrorLabel;

    Handle<SceneObject> ownRow, beatenRow;  // the next one
    int ownRank = 0, beatenScore = 0;
    std::optional<LevelProxy> level;
    bool processingInviteRequest = false;
    Subscription signedIn, userChanged;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>(), friendsFiber = std::make_shared<Fiber>();
};
