// How many turns of a level can be played in a second: what the tools of level authors live on.
#include <benchmark/benchmark.h>

#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "levelplay/LevelPlayTypes.h"
#include "levelplay/board/PieceDatabase.h"
#include "levelplay/session/LevelRun.h"
#include "levelplay/session/LevelVisuals.h"
#include "presentation/SoundDatabase.h"
#include "runtime/Random.h"

namespace {

constexpr int rows = 14, turnsPerBoard = 20;

void Prepare() {
    RegisterLevelPlayTypes();
    PieceDatabase::UseWithoutPictures();
    Resources::SetFolders({"assets/Resources"});
    const Log::Capture quiet;
    SoundDatabase::Instance();
    LevelVisuals::Instance();
}

std::shared_ptr<LevelAsset> MakeFullLevel() {
    auto level = std::make_shared<LevelAsset>();
    for (int row = 0; row < rows; ++row) {
        for (int x = 0; x < LevelAsset::NumTilesX - row % 2; ++x) level->rows.text += row == 0 && x == 0 ? "r " : "? ";
        level->rows.text += '\n';
    }
    level->moves = LevelAsset::maxMoves;
    level->starThresholds = {1, 2, 3};
    for (const char* color : {"Red", "Blue", "Green", "Yellow"})
        level->spawnInfos.push_back({PieceId{"NormalPiece", color}});
    level->Loaded();
    return level;
}

// A shot from its release until the board is quiet again, on a full board. Making the board isn't counted.
void OneTurn(benchmark::State& state) {
    Prepare();
    const auto level = MakeFullLevel();
    std::unique_ptr<LevelRun> run;
    GlobalRandom::Seed(1);
    int turns = 0;
    for (auto _ : state) {
        if (!run || turns == turnsPerBoard || run->Session().SessionState() != LevelSessionState::Playing) {
            state.PauseTiming();
            run.reset();
            run = std::make_unique<LevelRun>(level);
            run->frameTime = 10;  // free: whoever waits has waited long enough in the next frame
            turns = 0;
            state.ResumeTiming();
        }
        const float degrees = 30 + 120 * GlobalRandom::Value();
        if (!run->Shoot(degrees)) state.SkipWithError("the shot was refused");
        ++turns;
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(OneTurn)->Unit(benchmark::kMicrosecond);

}  // namespace
