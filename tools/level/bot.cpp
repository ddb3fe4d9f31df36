// Plays a level many times, and tells how it went: what authors balance their levels with.
#include <algorithm>
#include <cstdio>
#include <map>
#include <string>

#include <fmt/format.h>

#include "LevelTool.h"
#include "base/Log.h"
#include "levelplay/session/LevelBot.h"
#include "runtime/Random.h"

namespace {

constexpr const char* usage = R"(level-bot LEVEL.xml [options]
  --games N    how often; 1000 without it
  --seed N     of the first game; 1 without it
  --moves N    with other moves than the level's
  --hard       as on a map where the level is a hard one
  --careless   shoots anywhere: what luck alone can do
  --shaky N    misses by up to N degrees for each wall or bumper in the way, as people do; 2 is fair
  --beginner   pops what matches, without a thought of what falls or of the next ball
  --no-cats    never lets a cat loose
  --dead-ends  wastes many of its balls and cats, but has 150 balls: only tells how many games couldn't be won even so
  --boosters   has ten more balls, the shield, and the power of all cats once
  --brief      one line: won in percent, balls left in the middle game, cats used a game, openings that fit nowhere,
               the cats that the middle loser had saved, and whether there is work for the umbrella
)";

struct Options {
    std::string file;
    int games = 1000, seed = 1, moves = 0;
    float shakiness = 0;
    bool isCareless = false, isHard = false, isBrief = false, findsDeadEnds = false;
    LevelBot::Habits habits;
};

bool Parse(std::span<char*> arguments, Options& options) {
    const std::map<std::string, int*> numbers{
        {"--games", &options.games}, {"--seed", &options.seed}, {"--moves", &options.moves}};
    for (std::size_t i = 1; i < arguments.size(); ++i) {
        const std::string argument = arguments[i];
        const auto number = numbers.find(argument);
        if (argument == "--careless")
            options.isCareless = true;
        else if (argument == "--hard")
            options.isHard = true;
        else if (argument == "--beginner")
            options.habits.isBeginner = true;
        else if (argument == "--no-cats")
            options.habits.usesCats = false;
        else if (argument == "--boosters")
            options.habits.usesBoosters = true;
        else if (argument == "--dead-ends")
            options.findsDeadEnds = true;
        else if (argument == "--brief")
            options.isBrief = true;
        else if (argument == "--shaky") {
            if (i + 1 == arguments.size() || !LevelTool::Parse(arguments[++i], options.shakiness)) return false;
        } else if (number != numbers.end()) {
            if (i + 1 == arguments.size() || !LevelTool::Parse(arguments[++i], *number->second) || *number->second < 1)
                return false;
        } else if (argument.starts_with("--") || !options.file.empty())
            return false;
        else
            options.file = argument;
    }
    return !options.file.empty();
}

// All games of one level.
struct Results {
    int games = 0, catsUsed = 0, openingsInVain = 0;
    int stuck = 0, deaths = 0;                      // games lost without balls or ways to shoot, and by a dark bubble
    std::vector<int> shotsUsed, shotsLeft, points;  // of the games that were won
    std::vector<int> pointsOfLost, savedOfLost;     // cats in percent
    std::vector<int> movesNeeded;
    std::vector<int> rows;  // the rows that were cleared
    std::array<int, 4> stars{};
    // These sum up what the shots of all games did.
    int shots = 0, shotsInVain = 0, gone = 0;
    std::vector<int> mostAtOnce, whenInPercent, catsAtOnce;  // the greatest shot of each game

    // Returns the value below which this part of the games lies.
    static int Part(std::vector<int> values, double part) {
        if (values.empty()) return 0;
        std::ranges::sort(values);
        return values[static_cast<std::size_t>(part * static_cast<double>(values.size() - 1))];
    }
    static std::string Spread(const std::vector<int>& values) {
        return fmt::format("{} {} {} {} {}", Part(values, 0), Part(values, 0.25), Part(values, 0.5), Part(values, 0.75),
                           Part(values, 1));
    }
};

// Returns the angle at which a shaky hand really shoots. After a bounce, players see only the first steps of the way.
float Miss(LevelRun& run, float degrees, float shakiness) {
    run.Aim(degrees);
    const auto turns = run.Cannon().CurrentAimingState().Main().collisionPoints.size() - 1;
    const float error = (GlobalRandom::Value() + GlobalRandom::Value() - 1) * shakiness * static_cast<float>(turns);
    return std::clamp(degrees + error, 12.0f, 168.0f);
}

void PlayOnce(const std::shared_ptr<LevelAsset>& level, const Options& options, Results& results) {
    const auto game = LevelTool::Begin(level, options.isHard);
    LevelRun& run = *game;
    run.frameTime = 0.5f;
    LevelSession& session = run.Session();
    const auto bot = options.isCareless ? std::make_unique<CarelessLevelBot>(session, run.Board(), options.habits)
                                        : std::make_unique<LevelBot>(session, run.Board(), options.habits);
    bot->UseBoostersOfTheStart();
    results.openingsInVain += !bot->HasBallThatFits();
    int fewestLeft = session.AdjustedMoves();  // the fewest moves that were left while the game still had to go on
    int gone = 0, most = 0, when = 0, cats = 0;
    Subscription cleared = session.Turn().PieceCleared.Subscribe([&gone](TWPiece&, int, const HitMark&) { ++gone; });
    while (session.SessionState() == LevelSessionState::Playing) {
        fewestLeft = std::min(fewestLeft, session.BallQueue().BallsLeft());
        const auto degrees = bot->ChooseShot();
        const int catsBefore = session.GetGoalPiecesRemaining();
        gone = 0;
        if (!degrees ||
            !LevelTool::Shoot(run, options.shakiness > 0 ? Miss(run, *degrees, options.shakiness) : *degrees))
            break;
        ++results.shots;
        results.shotsInVain += gone == 0;
        results.gone += gone;
        cats = std::max(cats, catsBefore - session.GetGoalPiecesRemaining());
        if (gone > most) most = gone, when = session.MovesUsed();
    }
    cleared.End();
    results.mostAtOnce.push_back(most);
    results.whenInPercent.push_back(100 * when / std::max(session.MovesUsed(), 1));
    results.catsAtOnce.push_back(cats);
    results.rows.push_back(run.Board().GetNumberOfRowsClearedByPlayer());
    ++results.games;
    results.catsUsed += bot->CatsUsed();
    if (session.SessionState() != LevelSessionState::ReadyForAftermath) {
        const bool isDeath = session.SessionState() == LevelSessionState::DeathTriggered;
        ++(isDeath ? results.deaths : results.stuck);
        ++results.stars[0];
        results.pointsOfLost.push_back(session.Points());
        results.savedOfLost.push_back(100 * session.LevelGoalPiecesCollected() /
                                      std::max(session.TotalGoalAmount(), 1));
        return;
    }
    results.shotsLeft.push_back(session.BallQueue().BallsLeft());
    results.shotsUsed.push_back(session.MovesUsed());
    results.movesNeeded.push_back(session.AdjustedMoves() - std::min(fewestLeft - 1, session.BallQueue().BallsLeft()));
    run.PlayAftermath();
    results.points.push_back(session.Points());
    ++results.stars[static_cast<std::size_t>(session.Stats().StarsAchieved())];
}

// Returns with how many moves the bot would win the level in this percentage of the games.
std::string MovesForWinning(Results results, int percent) {
    std::ranges::sort(results.movesNeeded);
    const int games = (results.games * percent + 99) / 100;
    return games > std::ssize(results.movesNeeded)
               ? "more"
               : std::to_string(results.movesNeeded[static_cast<std::size_t>(games - 1)]);
}

std::string SavedByMiddleLoser(const Results& results) {
    return results.savedOfLost.empty() ? "-" : std::to_string(Results::Part(results.savedOfLost, 0.5));
}

void TellBriefly(const Results& results, const Options& options, bool helpsUmbrella) {
    fmt::print("{:5.1f} % won  {:3} balls left  {:4.1f} cats  {:3.0f} % unfit  {:>3} % saved  {}  {}\n",
               100.0 * static_cast<double>(results.points.size()) / results.games,
               Results::Part(results.shotsLeft, 0.5), static_cast<double>(results.catsUsed) / results.games,
               100.0 * results.openingsInVain / results.games, SavedByMiddleLoser(results),
               helpsUmbrella ? "umbrella" : "        ", options.file);
}

void Tell(const Results& results, bool helpsUmbrella) {
    const auto percent = [&](int count) { return 100.0 * count / results.games; };
    fmt::print("won         {:.1f} %  ({} of {} games)\n", percent(static_cast<int>(results.points.size())),
               results.points.size(), results.games);
    fmt::print("stars       {:.1f} % none, {:.1f} % one, {:.1f} % two, {:.1f} % three\n", percent(results.stars[0]),
               percent(results.stars[1]), percent(results.stars[2]), percent(results.stars[3]));
    fmt::print("cats used   {:.1f} a game\n", static_cast<double>(results.catsUsed) / results.games);
    fmt::print("umbrella    {}\n", helpsUmbrella ? "helps" : "has nothing to do");
    fmt::print("opening     {:.1f} % fit nowhere: neither of the first two balls sets anything off\n",
               percent(results.openingsInVain));
    fmt::print("moves for winning");
    for (const int often : {95, 90, 85, 80, 75, 70, 65, 60, 55, 50, 45, 40, 35, 30})
        fmt::print("  {} %: {}", often, MovesForWinning(results, often));
    fmt::print("\n");
    fmt::print("a shot takes {:.1f} bubbles, and {:.0f} % take none\n",
               static_cast<double>(results.gone) / std::max(results.shots, 1),
               100.0 * results.shotsInVain / std::max(results.shots, 1));
    fmt::print("at once     {} bubbles and {} cats, after {} % of the game\n", Results::Part(results.mostAtOnce, 0.5),
               Results::Part(results.catsAtOnce, 0.5), Results::Part(results.whenInPercent, 0.5));
    fmt::print("of the games won, the least, the quarters, and the most:\n");
    fmt::print("shots left  {}\nshots used  {}\npoints      {}\n", Results::Spread(results.shotsLeft),
               Results::Spread(results.shotsUsed), Results::Spread(results.points));
    fmt::print("and of those lost:\ncats saved  {} % in the middle game\npoints      {}\n", SavedByMiddleLoser(results),
               Results::Spread(results.pointsOfLost));
}

}  // namespace

int main(int argumentCount, char** arguments) {
    Options options;
    const bool isUnderstood = Parse({arguments, static_cast<std::size_t>(argumentCount)}, options);
    return LevelTool::Run(isUnderstood, usage, [&options] {
        const auto level = LevelTool::Load(options.file);
        if (!level) return 1;
        if (options.isHard && !level->hardLevelParameters) {
            Log::Error("{}: it has no hardLevelParameters", options.file);
            return 1;
        }
        if (options.findsDeadEnds) {
            options.moves = 150;
            options.habits.wastefulness = 0.4f;
        }
        if (options.moves > 0) (options.isHard ? level->hardLevelParameters->moves : level->moves) = options.moves;
        Results results;
        for (int game = 0; game < options.games; ++game) {
            GlobalRandom::Seed(static_cast<unsigned>(options.seed + game));
            PlayOnce(level, options, results);
        }
        if (level->LevelType() == "EndlessLevel") {
            fmt::print("rows cleared, the least, the quarters, and the most: {}\n", Results::Spread(results.rows));
            return 0;
        }
        if (options.findsDeadEnds) {
            fmt::print("{:5.1f} % dead ends  {}\n", 100.0 * results.stuck / std::max(results.games - results.deaths, 1),
                       options.file);
            return 0;
        }
        const bool helpsUmbrella = level->HasPiecesToDefendFrom();
        if (options.isBrief)
            TellBriefly(results, options, helpsUmbrella);
        else
            Tell(results, helpsUmbrella);
        return 0;
    });
}
