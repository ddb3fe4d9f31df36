/*
 * Supplies made-up friends, scores and letters, and two samples that show friends on screen.
 * MakeSampleFriends builds a whole set for a caller to use, while SelectFriendsSample fills the
 * registered pretend account itself and then opens the dialogs for asking and giving.
 */
#include "game/samples/FriendsSamples.h"

#include <algorithm>
#include <array>

#include "accounts/AskFriends.h"
#include "lobby/HighscorePanel.h"
#include "runtime/FiberCtrl.h"

// Makes count friends, each with a score and a letter under the same id, and one score for the
// player. With a count of 0 just the player's score is left.
PretendFriends MakeSampleFriends(int count) {
    constexpr std::array names{"Mia Berg",   "Ben Castle",  "Lina Marie",
                               "Tom Fisher", "Emma Sommer", "Maximilian Sonnenschein"};
    constexpr std::array requests{"life", "askforlives", "key", "askforkey", "tournamentLife", "askforTournamentlives"};
    PretendFriends made;
    auto& scores = made.scores->scores.emplace();
    scores.push_back({.score = 23015, .userId = "me"});
    for (int i = 0; i < count; ++i) {
        const std::string id = std::to_string(i);
        const CloudUser user{.cloudId = id, .displayName = names[static_cast<std::size_t>(i) % names.size()]};
        made.account->friends.push_back(user);
        // Friends 3, 7, 11 and so on have a score without a user id, so that it can be told just
        // by its device id.
        const bool isStranger = i % 4 == 3;
        // Friend 0 has 38260 and each next one 3810 less. Friend 4 gets 23020, barely ahead of the
        // player's 23015, and friend 5 gets 19210. From friend 11 on the scores are negative
        // (38260 - 41910 = -3650).
        scores.push_back({.score = 38260 - 3810 * i, .userId = isStranger ? "" : id, .deviceId = id});
        // There are as many kinds of letter as names, six, so a name comes with the same kind each
        // time and six friends cover them all.
        const char* const type = requests[static_cast<std::size_t>(i) % requests.size()];
        made.letters->requests.push_back(
            {.Id = id, .FromId = id, .Data = {.Type = type, .FromName = user.GetFirstName(20)}});
    }
    // The player's score was added first, and the sort by falling score brings it to its rank.
    std::ranges::sort(scores, std::greater(), &CloudScore::score);
    return made;
}

// The panel is set up just when an account is registered; otherwise the block stays as it is.
void HighscoresSample::Started() {
    if (ManagerRepository::Has<IAccount>())
        Get<UIInstantiator>()->GetInstance<HighscorePanel>()->Initialize(LevelProxy("Main", {11}));
}

// ---- Whom to ask

void SelectFriendsSample::Describe(Description<SelectFriendsSample>& type) {
    type.Extends<UIView>()
        .Message("AskForLivesClicked", &SelectFriendsSample::AskForLivesClicked)
        .Message("SendLivesClicked", &SelectFriendsSample::SendLivesClicked)
        .Message("AskForKeysClicked", &SelectFriendsSample::AskForKeysClicked);
}

void SelectFriendsSample::ViewDidAppear() {
    constexpr std::array names{
        "Maximilian Sonnenschein",           "Mia Berg",  "Alexandra-Victoria Featherstonehaugh", "Olli",
        "Bartholomäus von und zu Hohenberg", "Ben Castle"};
    const auto account = std::dynamic_pointer_cast<PretendAccount>(ManagerRepository::Find<IAccount>());
    if (!account) return;
    // Cleared first, so that the list does not grow when the view appears again.
    account->friends.clear();
    // Sixty friends share six names, ten to each, and differ by their id alone.
    for (std::size_t i = 0; i < 60; ++i)
        account->friends.push_back({.externalId = std::to_string(i), .displayName = names[i % names.size()]});
    // The first dialog opens without a tap, after the friends are in place.
    AskForLivesClicked();
}

void SelectFriendsSample::AskForLivesClicked() {
    FiberCtrl::Pool().Run(AskFriends::Open(AskFriends::Purpose::Life, true));
}
void SelectFriendsSample::SendLivesClicked() {
    FiberCtrl::Pool().Run(AskFriends::Open(AskFriends::Purpose::GiftLives, false));
}
void SelectFriendsSample::AskForKeysClicked() {
    FiberCtrl::Pool().Run(AskFriends::Open(AskFriends::Purpose::Key, true));
}
