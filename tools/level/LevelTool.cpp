#include "LevelTool.h"

#include <charconv>
#include <filesystem>

#include "base/Log.h"
#include "engine/assets/ProjectFolders.h"
#include "engine/assets/Resources.h"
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
    // How they look and sound doesn't matter here, so it may be missing.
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

std::shared_ptr<LevelAsset> LevelTool::Load(const std::string& file) {
    const std::filesystem::path path(file);
    if (path.extension() != ".xml" || !std::filesystem::exists(path)) {
        Log::Error("{}: there is no such level", file);
        return nullptr;
    }
    auto folders = FindAssetFolders();
    folders.insert(folders.begin(), path.has_parent_path() ? path.parent_path() : std::filesystem::path("."));
    Resources::SetFolders(folders);
    auto level = Resources::Load<LevelAsset>(path.stem().string());
    if (!level) Log::Error("{}: this is no level that can be played", file);
    return level;
}

bool LevelTool::Parse(const std::string& text, int& number) { return ParseWhole(text, number); }
bool LevelTool::Parse(const std::string& text, float& number) { return ParseWhole(text, number); }
