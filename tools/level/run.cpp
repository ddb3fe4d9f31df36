// Plays a level shot by shot, and tells after each what has become of it, as a line of JSON.
#include <cstdio>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "LevelTool.h"
#include "base/Enumeration.h"
#include "base/Log.h"
#include "base/Text.h"
#include "runtime/Json.h"
#include "runtime/Random.h"

namespace {

constexpr const char* usage = R"(level-run LEVEL.xml [options]
  --shots LIST  degrees, counter-clockwise from the right; s swaps the balls: 90,45.5,s,120
  --seed N      for all that is left to chance; 1 without it
  --hard        as on a map where the level is a hard one
  --board       also tells what lies on the board, in the letters of the level's file
level-run --check LEVEL.xml ...
  only tells whether the levels can be played
)";

struct Options {
    std::vector<std::string> files;
    std::vector<std::string> shots;
    int seed = 1;
    bool tellsBoard = false, onlyChecks = false, isHard = false;
};

bool Parse(std::span<char*> arguments, Options& options) {
    for (std::size_t i = 1; i < arguments.size(); ++i) {
        const std::string argument = arguments[i];
        if (argument == "--board")
            options.tellsBoard = true;
        else if (argument == "--hard")
            options.isHard = true;
        else if (argument == "--check")
            options.onlyChecks = true;
        else if (!argument.starts_with("--"))
            options.files.push_back(argument);
        else if (i + 1 == arguments.size())
            return false;
        else if (argument == "--seed" && LevelTool::Parse(arguments[i + 1], options.seed))
            ++i;
        else if (argument == "--shots") {
            for (const std::string_view shot : Text::Split(arguments[++i], ','))
                options.shots.emplace_back(Text::Trim(shot));
        } else
            return false;
    }
    return options.onlyChecks ? !options.files.empty() : options.files.size() == 1;
}

// Prints what happens in a run.
class Reporter {
public:
    Reporter(LevelRun& run, const LevelAsset& level, bool tellsBoard) : run(run), level(level), tellsBoard(tellsBoard) {
        pieceCleared = run.Session().Turn().PieceCleared.Subscribe([this](TWPiece&, int points, const HitMark& hit) {
            ++(hit.cause == HitCause::Unknown && points > 0 ? dropped : popped);
        });
    }

    void TellTurn() {
        LevelSession& session = run.Session();
        fmt::print("{{\"turn\":{},\"score\":{},\"streak\":{},{},\"popped\":{},\"dropped\":{}{}}}\n",
                   session.MovesUsed(), session.Points(), run.Session().Turn().StreakMultiplier - 1, Standing(),
                   std::exchange(popped, 0), std::exchange(dropped, 0), tellsBoard ? WriteBoard() : "");
    }
    void TellEnd() const {
        LevelSession& session = run.Session();
        const bool isWon = session.SessionState() == LevelSessionState::Completed;
        fmt::print("{{\"score\":{},{},\"stars\":{}}}\n", session.Points(), Standing(),
                   isWon ? session.Stats().StarsAchieved() : 0);
    }

private:
    std::string Standing() const {
        LevelSession& session = run.Session();
        std::string queue;
        for (const PieceId& id : {session.GetNextPieceToShoot(), session.BallQueue().QueuedPiece}) {
            if (id.IsEmpty() || session.BallQueue().BallsLeft() == 0) continue;
            queue += fmt::format("{}\"{}\"", queue.empty() ? "" : ",",
                                 id.matchFlag.IsEmpty() ? id.typeName.Text() : id.matchFlag.Text());
        }
        return fmt::format("\"shotsLeft\":{},\"goalsLeft\":{},\"queue\":[{}],\"state\":\"{}\"",
                           session.BallQueue().BallsLeft(), session.GetGoalPiecesRemaining(), queue,
                           NameOf(session.SessionState()));
    }

    // The rows of a level file, and the letters that this level's legend doesn't have.
    std::string WriteBoard() const {
        auto letters = level.legend;
        const std::string rows = level.WriteRows(run.Board().WriteTiles(), letters);
        std::string legend;
        for (std::size_t i = level.legend.size(); i < letters.size(); ++i) {
            const ValueTypeFor<PuzzleLevel::TileElementInfo> form;
            std::string attachments;
            for (const auto& attachment : letters[i].attachments)
                attachments += (attachments.empty() ? "" : " ") + form.PrintText(attachment);
            legend +=
                fmt::format("{}{{\"letter\":{},\"piece\":\"{}\",\"attachments\":\"{}\"}}", legend.empty() ? "" : ",",
                            Json(letters[i].letter).Write(), form.PrintText(letters[i].piece), attachments);
        }
        return fmt::format(",\"rows\":{},\"legend\":[{}]", Json(rows).Write(), legend);
    }

    LevelRun& run;
    const LevelAsset& level;
    const bool tellsBoard;
    int popped = 0, dropped = 0;
    Subscription pieceCleared;
};

int Check(const std::vector<std::string>& files) {
    int wrong = 0;
    for (const std::string& file : files) wrong += !LevelTool::Load(file);
    return wrong == 0 ? 0 : 1;
}

int Play(const Options& options) {
    const auto level = LevelTool::Load(options.files[0]);
    if (!level) return 1;
    GlobalRandom::Seed(static_cast<unsigned>(options.seed));
    const auto game = LevelTool::Begin(level, options.isHard);
    LevelRun& run = *game;
    Reporter reporter(run, *level, options.tellsBoard);
    for (const std::string& shot : options.shots) {
        if (run.Session().SessionState() != LevelSessionState::Playing) break;
        float degrees = 0;
        if (shot == "s") {
            run.Session().BallQueue().SwapQueuedPieces();
        } else if (!LevelTool::Parse(shot, degrees) || !LevelTool::Shoot(run, degrees)) {
            Log::Error("'{}' is no shot: it takes degrees between 11.6 and 168.4, or s", shot);
            return 2;
        } else {
            reporter.TellTurn();
        }
    }
    if (run.Session().SessionState() == LevelSessionState::ReadyForAftermath) run.PlayAftermath();
    reporter.TellEnd();
    return 0;
}

}  // namespace

int main(int argumentCount, char** arguments) {
    Options options;
    const bool isUnderstood = Parse({arguments, static_cast<std::size_t>(argumentCount)}, options);
    return LevelTool::Run(isUnderstood, usage,
                          [&] { return options.onlyChecks ? Check(options.files) : Play(options); });
}
