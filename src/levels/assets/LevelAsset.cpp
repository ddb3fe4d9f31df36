#include "levels/LevelAsset.h"

#include <algorithm>
#include <charconv>

#include <fmt/ranges.h>

#include "base/Errors.h"
#include "base/Text.h"
#include "runtime/Codecs.h"

namespace {

using TileInfo = PuzzleLevel::TileInfo;

// What the letters mean in every level.
const std::vector<std::pair<char, PieceId>>& CommonLetters() {
    static const std::vector<std::pair<char, PieceId>> letters = [] {
        std::vector<std::pair<char, PieceId>> made;
        for (const char* color : {"Red", "Blue", "Green", "Yellow", "Purple"}) {
            made.emplace_back(color[0], PieceId{"NormalPiece", color});
            made.emplace_back(static_cast<char>(color[0] + 'a' - 'A'), PieceId{"GoalPiece", color});
        }
        made.emplace_back('?', PieceId{"NormalPiece", "?"});
        for (const char* group : {"?0", "?1", "?2", "?3", "?4"})
            made.emplace_back(group[1], PieceId{"NormalPiece", group});
        for (const auto& [letter, kind] : {std::pair{'*', "FrozenPiece"},
                                           {'o', "CloudPiece"},
                                           {'x', "DeathPiece"},
                                           {'#', "MetalPiece"},
                                           {'^', "SpikePiece"},
                                           {'%', "BumperPiece"}})
            made.emplace_back(letter, PieceId{kind, ""});
        return made;
    }();
    return letters;
}

const TileInfo* FindLetter(const std::vector<LevelAsset::Letter>& legend, std::string_view letter, TileInfo& found) {
    for (const auto& entry : legend) {
        if (entry.letter != letter) continue;
        found = {entry.piece, entry.attachments};
        return &found;
    }
    for (const auto& [common, id] : CommonLetters()) {
        if (letter != std::string_view(&common, 1)) continue;
        found = {{id}, {}};
        return &found;
    }
    return nullptr;
}

}  // namespace

bool ValueTypeFor<PuzzleLevel::TileElementInfo>::ParseText(PuzzleLevel::TileElementInfo& value,
                                                           std::string_view text) const {
    const auto at = std::min(text.find('@'), text.size());
    value = {PieceId::FromString(text.substr(0, at))};
    if (at == text.size()) return true;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data() + at + 1, end, value.direction).ptr != end || std::abs(value.direction) > 360)
        return false;
    value.direction = (value.direction + 360) % 360;  // 360 is 0 to the pieces that lie in one line
    return true;
}
std::string ValueTypeFor<PuzzleLevel::TileElementInfo>::PrintText(const PuzzleLevel::TileElementInfo& value) const {
    return value.id.ToString() + (value.direction ? fmt::format("@{}", value.direction) : "");
}

void PuzzleLevel::SpawnInfo::Describe(Description<SpawnInfo>& type) {
    type.Field("id", &SpawnInfo::id).Field("chance", &SpawnInfo::chance).Field("maxObjects", &SpawnInfo::maxObjects);
}
void PuzzleLevel::HardLevelParameters::Describe(Description<HardLevelParameters>& type) {
    type.Field("moves", &HardLevelParameters::moves)
        .Field("overrideCharge", &HardLevelParameters::overrideCharge)
        .Field("starThresholds", &HardLevelParameters::starThresholds)
        .Field("enabledPowerupColors", &HardLevelParameters::enabledPowerupColors);
}
void PuzzleLevel::Describe(Description<PuzzleLevel>& type) {
    type.Extends<LevelAssetBase>()
        .Field("moves", &PuzzleLevel::moves)
        .Field("hardLevelParameters", &PuzzleLevel::hardLevelParameters)
        .Field("starThresholds", &PuzzleLevel::starThresholds)
        .Field("spawnInfos", &PuzzleLevel::spawnInfos);
}
int PuzzleLevel::CountCats() const {
    const auto isCat = [](const TileInfo& tile) { return tile.piece.id.typeName == "GoalPiece"; };
    return static_cast<int>(std::ranges::count_if(tiles, isCat));
}
bool PuzzleLevel::HasPiecesToDefendFrom() const {
    return std::ranges::any_of(tiles, [](const TileInfo& tile) {
        return tile.piece.id.typeName == "MinusPiece" || tile.piece.id.typeName == "DeathPiece";
    });
}

void LevelAsset::Letter::Describe(Description<Letter>& type) {
    type.Field("letter", &Letter::letter).Field("piece", &Letter::piece).Field("attachments", &Letter::attachments);
}
void LevelAsset::Describe(Description<LevelAsset>& type) {
    type.Extends<PuzzleLevel>()
        .Field("tutorialSteps", &LevelAsset::tutorialSteps)
        .Field("firstPieces", &LevelAsset::firstPieces)
        .Field("spawnExistingColorsOnly", &LevelAsset::spawnExistingColorsOnly)
        .Field("goal", &LevelAsset::goal)
        .Field("amountOfOneTurnBoosters", &LevelAsset::amountOfOneTurnBoosters)
        .Field("enableOneTurnBoosterShield", &LevelAsset::enableOneTurnBoosterShield)
        .Field("enableOneTurnBoosterSuperaim", &LevelAsset::enableOneTurnBoosterSuperaim)
        .Field("enableOneTurnBoosterSuperqueue", &LevelAsset::enableOneTurnBoosterSuperqueue)
        .Field("enabledPowerupColors", &LevelAsset::enabledPowerupColors)
        .Field("overrideChargeAmount", &LevelAsset::overrideChargeAmount)
        .Field("rows", &LevelAsset::rows)
        .Field("legend", &LevelAsset::legend);
}

const std::vector<MatchFlag>& LevelAsset::RANDOM_GROUPS() {
    static const std::vector<MatchFlag> groups{"?0", "?1", "?2", "?3", "?4"};
    return groups;
}

std::vector<const ITutorialStep*> LevelAsset::TutorialSteps() const {
    std::vector<const ITutorialStep*> steps;
    for (const TutorialStep& step : tutorialSteps) steps.push_back(&step);
    return steps;
}

int LevelAsset::ReadRows() {
    tiles.clear();
    int line = rows.line, firstLine = 0, row = 0;
    for (const std::string_view text : Text::Split(rows.text, '\n')) {
        const int here = line++;
        if (Text::Trim(text).empty()) continue;
        if (firstLine == 0) firstLine = here;
        if (row == maxRows) Fail(":{}: a board has {} rows at most", here, maxRows);
        int count = 0;
        for (const std::string_view letter : Text::Split(Text::Trim(text), ' ')) {
            if (letter.empty()) continue;
            TileInfo tile;
            if (letter != "." && !FindLetter(legend, letter, tile))
                Fail(":{}: nothing says what '{}' stands for", here, letter);
            tiles.push_back(std::move(tile));
            ++count;
        }
        if (const int length = NumTilesX - row % 2; count != length)
            Fail(":{}: this row has {} tiles, and not {}", here, count, length);
        ++row;
    }
    if (row % 2) tiles.resize(tiles.size() + NumTilesX - 1);  // rows count in pairs
    return firstLine;
}

// A hash of the level's content. It is the same for two files that are only written differently.
std::string LevelAsset::HashContent() const {
    const ValueTypeFor<TileElementInfo> form;
    std::string content;
    for (const TileInfo& tile : tiles) {
        content += form.PrintText(tile.piece);
        for (const TileElementInfo& attachment : tile.attachments) content += "+" + form.PrintText(attachment);
        content += ";";
    }
    for (const SpawnInfo& info : spawnInfos) content += fmt::format("{}*{};", info.id.ToString(), info.chance);
    for (const PieceId& id : firstPieces) content += id.ToString() + ";";
    const auto addRules = [&](int rulesMoves, int charge, const std::vector<int>& stars, const auto& powers) {
        content += fmt::format("{} {} {};", rulesMoves, charge, fmt::join(stars, " "));
        for (const MatchFlag power : powers) content += power.Text() + ";";
    };
    addRules(moves, overrideChargeAmount, starThresholds, enabledPowerupColors);
    if (hardLevelParameters)
        addRules(hardLevelParameters->moves, hardLevelParameters->overrideCharge, hardLevelParameters->starThresholds,
                 hardLevelParameters->enabledPowerupColors);
    content += fmt::format("{}{} {}{}{}", spawnExistingColorsOnly, amountOfOneTurnBoosters, enableOneTurnBoosterShield,
                           enableOneTurnBoosterSuperaim, enableOneTurnBoosterSuperqueue);
    return Codecs::CreateMd5(content);
}

void LevelAsset::Loaded() {
    const int firstLine = ReadRows();
    const auto problems = CheckLevel(*this);
    contentHash = HashContent();
    if (problems.empty()) return;
    if (problems[0].tile < 0) Fail(": {}", problems[0].text);
    const int pair = problems[0].tile / (2 * NumTilesX - 1), rest = problems[0].tile % (2 * NumTilesX - 1);
    const bool isOdd = rest >= NumTilesX;
    Fail(":{}: tile {}: {}", firstLine + 2 * pair + isOdd, 1 + (isOdd ? rest - NumTilesX : rest), problems[0].text);
}

std::string LevelAsset::WriteRows(const std::vector<TileInfo>& written, std::vector<Letter>& letters) const {
    const auto letterOf = [&](const TileInfo& tile) -> std::string {
        if (tile.piece.id.IsEmpty()) return ".";
        for (const Letter& entry : letters) {
            if (TileInfo{entry.piece, entry.attachments} == tile) return entry.letter;
        }
        TileInfo meaning;
        for (const auto& [letter, id] : CommonLetters()) {
            const std::string text(1, letter);
            if (FindLetter(letters, text, meaning) && meaning == tile) return text;
        }
        std::string text = "A";
        while (FindLetter(letters, text, meaning)) ++text[0];
        letters.push_back({text, tile.piece, tile.attachments});
        return text;
    };
    std::string result;
    for (std::size_t i = 0, row = 0; i < written.size(); ++row) {
        const std::size_t length = NumTilesX - row % 2;
        if (row % 2) result += ' ';
        for (std::size_t x = 0; x < length; ++x, ++i) {
            if (x > 0) result += ' ';
            result += i < written.size() ? letterOf(written[i]) : ".";
        }
        result += '\n';
    }
    return result;
}
