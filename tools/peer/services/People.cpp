#include "peer/services/People.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <pugixml.hpp>

#include "base/Text.h"
#include "engine/assets/Resources.h"
#include "peer/Services.h"
#include "runtime/Codecs.h"

namespace {

constexpr Person people[] = {
    {"7300100001", "Mia", "Berg", "female", "Bow", "ab"},
    {"7300100002", "Ben", "Carter", "male", "Sailor", "ab"},
    {"7300100003", "Ida", "Holm", "female", "Flower", "a"},
    {"7300100004", "Theo", "Lang", "male", "Glasses", "b"},
    {"7300100005", "Sam", "Osei", "male", "", "ab"},
    {"7300100006", "Rosa", "Marino", "female", "Beret", "ab", 17},
    {"7300100007", "Finn", "O'Reilly", "male", "Frog", "b", 11},
    {"7300100008", "Amélie", "Dubois", "female", "Leaf", "a", 8},
    {"7300100009", "Maximiliane", "Hohenfels", "female", "Crown", "ab", 4},
    {"7300100010", "Jun", "", "male", "Headphones", "b", 2},
    {"7300100011", "Nora", "Lind", "female", "", "a", 13},
    {"7300100012", "Ole", "Petersen", "male", "StrawHat", "ab", 24},
};

// Returns a person's score in a level. Everybody is better in some levels than in others, and always in the same ones.
int ScoreOf(const Person& person, int entry, const std::vector<int>& thresholds) {
    const auto luck = Codecs::SpreadingNumber(fmt::format("{} {}", person.id, entry)) % 100;
    return ScoreWithLuck(thresholds, static_cast<double>(luck) / 100);
}

// What a person has reached, as the game stores it: the results of levels and gates by their numbers, and the farthest
// entry of the map.
struct Progress {
    JsonTable results;
    int levels = 0, gates = 0, farthest = -1;
};

// The assets that a database or one of its sets lists.
std::vector<std::string> ReadEntries(const std::string& collection) {
    pugi::xml_document file;
    file.load_string(Resources::LoadBytes(collection + ".xml").value_or("").c_str());
    std::vector<std::string> entries;
    for (const pugi::xml_node node : file.document_element().children("level"))
        entries.emplace_back(node.attribute("asset").value());
    return entries;
}

}  // namespace

std::span<const Person> AllPeople() { return people; }

const Person* FindPerson(std::string_view idOrName) {
    const auto found = std::ranges::find_if(
        people, [&](const Person& person) { return person.id == idOrName || person.Name() == idOrName; });
    return found == std::end(people) ? nullptr : found;
}

std::vector<int> ReadStarThresholds(const std::string& asset) {
    pugi::xml_document file;
    file.load_string(Resources::LoadBytes(asset + ".xml").value_or("").c_str());
    const std::string text = file.document_element().attribute("starThresholds").value();
    std::vector<int> thresholds;
    for (const std::string_view word : Text::Split(text, ' '))
        thresholds.push_back(std::atoi(std::string(word).c_str()));
    return thresholds.size() == 3 ? thresholds : std::vector<int>();
}

std::vector<std::vector<int>> ReadStarThresholdsOfSet(std::string_view map, std::size_t set) {
    std::vector<std::vector<int>> levels;
    const auto sets = ReadEntries(fmt::format("LevelDatabases/{}", map));
    if (sets.empty()) return levels;
    for (const std::string& level : ReadEntries(sets[set % sets.size()])) {
        auto thresholds = ReadStarThresholds(level);
        if (!thresholds.empty()) levels.push_back(std::move(thresholds));
    }
    return levels;
}

int ScoreWithLuck(const std::vector<int>& thresholds, double luck) {
    const int highest = thresholds[2] * 5 / 4;
    return static_cast<int>(std::lerp(thresholds[0], highest, luck)) / 10 * 10;
}

std::string UserIdOf(const Json& kept, const Person& person) {
    const std::string known = FindUser(kept, "facebook", person.id);
    return known.empty() ? IdOf("user", fmt::format("facebook {}", person.id)) : known;
}
bool IsPlaying(const Json& kept, const Person& person) { return !FindUser(kept, "facebook", person.id).empty(); }

void LetPeoplePlay(Json& kept) {
    if (!kept["arePeoplePlaying"].IsNull()) return;
    kept.Set("arePeoplePlaying", true);

    std::map<std::string_view, Progress> reached;
    pugi::xml_document map;
    map.load_string(Resources::LoadBytes("LevelDatabases/Main.xml").value_or("").c_str());
    int entry = 0;
    for (const pugi::xml_node node : map.document_element().children("level")) {
        const auto thresholds = ReadStarThresholds(node.attribute("asset").value());
        for (const Person& person : people) {
            Progress& progress = reached[person.id];
            if (progress.levels >= person.levels) continue;
            progress.farthest = entry;
            if (thresholds.empty()) {
                progress.results[fmt::format("G_{}", progress.gates++)] = JsonTable{{"points", 1}, {"stars", 3}};
                continue;
            }
            const int score = ScoreOf(person, entry, thresholds);
            const auto stars = std::ranges::count_if(thresholds, [&](int points) { return score >= points; });
            progress.results[fmt::format("0_{}", progress.levels++)] =
                JsonTable{{"points", score}, {"stars", static_cast<int>(stars)}};
            TableIn(TableIn(kept, "scores"), std::to_string(entry)).Set(UserIdOf(kept, person), score);
        }
        ++entry;
    }

    for (const Person& person : people) {
        if (person.levels == 0) continue;
        const std::string userId = UserIdOf(kept, person);
        const Progress& progress = reached[person.id];
        Json::List friends;
        for (const Person& other : people) {
            if (other.levels > 0 && person.IsFriendOf(other)) friends.emplace_back(other.id);
        }
        TableIn(kept, "users")
            .Set(userId, JsonTable{{"_id", userId},
                                   {"accountType", "facebook"},
                                   {"externalId", person.id},
                                   {"displayName", person.Name()},
                                   {"friendIds", std::move(friends)},
                                   {"pushEnabled", true}});
        TableIn(kept, "userSettings")
            .Set(userId,
                 JsonTable{{"_id", IdOf("userSettings", userId)},
                           {"userId", userId},
                           {"version", 1},
                           {"privateSettings",
                            JsonTable{{"le", JsonTable{{"levels", progress.results}, {"map", progress.farthest}}},
                                      {"in", JsonTable{{"it", JsonTable{{"Life", 5}, {"Coin", 400}}}}}}},
                           {"publicSettings", JsonTable{{"lePublic", JsonTable{{"at", progress.farthest}}}}}});
    }
}
