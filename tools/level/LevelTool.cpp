#include "LevelTool.h"

#include <charconv>
#include <filesystem>
#include <fstream>

#include "base/Log.h"
#include "engine/assets/ProjectFolders.h"
#include "engine/assets/Resources.h"
#include "engine/assets/XmlReader.h"
#include "engine/scene/Scene.h"
#include "levelplay/LevelPlayTypes.h"
#include "levelplay/board/PieceDatabase.h"
#include "levelplay/session/LevelVisuals.h"
#include "presentation/SoundDatabase.h"

namespace {

template <class Number>
bool ParseWhole(const std::string& text, Number& number) {
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, number);
    return result.ec == std::errc() && result.ptr == end;
}

void Prepare() {
    RegisterLevelPlayTypes();
    PieceDatabase::UseWithoutPictures();
    Resources::SetFolders(FindAssetFolders());
    // The looks and sounds of pieces don't matter here, so their files may be missing.
    const Log::Capture quiet;
    PieceDatabase::Instance();
    LevelVisuals::Instance();
    SoundDatabase::Instance();
}

}  // namespace

int LevelTool::Run(bool isUnderstood, const char* usage, const std::function<int()>& program) {
    if (!isUnderstood) {
        std::fputs(usage, stderr);
        return 2;
    }
    try {
        Prepare();
        return program();
    } catch (const std::exception& error) {
        Log::Error("{}", error.what());
        return 1;
    }
}

// Reads only this file, as its folder may hold anything.
std::shared_ptr<LevelAsset> LevelTool::Load(const std::string& file) {
    std::ifstream stream(file, std::ios::binary);
    std::string text;
    if (!std::filesystem::is_directory(file)) text.assign(std::istreambuf_iterator(stream), {});
    if (!stream.is_open() || text.empty()) {
        Log::Error("{}: there is no such level", file);
        return nullptr;
    }
    auto level = std::dynamic_pointer_cast<LevelAsset>(XmlReader(file, text).ReadAsset(TypeOf<LevelAsset>()));
    try {
        if (level) level->Loaded();
    } catch (const std::exception& problem) {
        Log::Error("{}{}", file, problem.what());
        return nullptr;
    }
    return level;
}

std::unique_ptr<LevelRun> LevelTool::Begin(std::shared_ptr<LevelAsset> level, bool isHard) {
    const auto session = std::make_shared<LevelSession*>();
    LevelServices services;
    services.steps.useBooster = [session](const std::string& item, Handle<GameView>) -> Routine {
        if (item == "BoosterShield") (*session)->ActivateShield();
        if (item == "BoosterSuperAim") (*session)->Cannon()->ActivateSuperAim();
        if (item == "BoosterSuperQueue") (*session)->BallQueue().ActivateTripleQueue();
        return {};
    };
    auto run = std::make_unique<LevelRun>(std::move(level), std::move(services),
                                          isHard ? LevelDifficulty::Hard : LevelDifficulty::Normal);
    *session = &run->Session();
    run->HangAsOnAPhone();
    return run;
}

bool LevelTool::Shoot(LevelRun& run, float degrees) {
    if (!run.Shoot(degrees)) return false;
    // What a bubble gives for the next turn is given within these frames.
    for (int i = 0; i < 3; ++i) Scene::Current().Frame(run.frameTime);
    return true;
}

bool LevelTool::Parse(const std::string& text, int& number) { return ParseWhole(text, number); }
bool LevelTool::Parse(const std::string& text, float& number) { return ParseWhole(text, number); }
