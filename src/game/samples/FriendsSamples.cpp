#include "game/samples/FriendsSamples.h"

#include <algorithm>
#include <array>

#include "map/hud/highscores/HighscorePanel.h"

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
        const bool isStranger = i % 4 == 3;
        scores.push_back({.score = 38260 - 3810 * i, .userId = isStranger ? "" : id, .deviceId = id});
        const char* const type = requests[static_cast<std::size_t>(i) % requests.size()];
        made.letters->requests.push_back(
            {.Id = id, .FromId = id, .Data = {.Type = type, .FromName = user.GetFirstName(20)}});
    }
    std::ranges::sort(scores, std::greater(), &CloudScore::score);
    return made;
}

void HighscoresSample::Started() {
    if (ManagerRepository::Has<IAccount>())
        Get<UIInstantiator>()->GetInstance<HighscorePanel>()->Initialize(LevelProxy("Main", {11}));
}
