#include "levelplay/session/LevelRun.h"

#include <algorithm>

#include "levelplay/session/AfterMath.h"
#include "levels/LevelDatabaseCollection.h"
#include "runtime/FiberHelper.h"

namespace {

// A map with one level, whose result nobody keeps.
class SingleLevelDatabase final : public LevelDatabase {
public:
    static void Describe(auto& type) { type.template Extends<LevelDatabase>(); }
    SingleLevelDatabase(std::shared_ptr<LevelAsset> level, LevelDifficulty difficulty) {
        const auto thresholds = level->starThresholds;
        LevelStub& stub = levelStubs.emplace_back(std::move(level));
        stub.starThresholds = thresholds;
        stub.difficulty = difficulty;
        stub.humanNumber = 1;
        stub.index = 0;
    }

    MapIdentifier GetMapAndLevelsIdentifier() const override { return "Single"; }
    std::string GetAnalyticsDescriptor() const override { return "single"; }
    LevelProxy GetLevel(int index) const override { return {GetMapAndLevelsIdentifier(), {index}}; }
    std::string GetPersistedKey(const LevelProxy&) const override { return "0"; }
    std::shared_ptr<ILevelAccomplishment> GetLevelData(bool, const LevelProxy&) const override { return result; }
    void RemoveLevelData(const LevelProxy&) const override {}
    void Save() const override {}

private:
    std::shared_ptr<ILevelAccomplishment> result = std::make_shared<LevelAccomplishment>();
};

}  // namespace

LevelRun::LevelRun(const LevelProxy& level, LevelServices services) { Prepare(level, std::move(services)); }

LevelRun::LevelRun(std::shared_ptr<LevelAsset> level, LevelServices services, LevelDifficulty difficulty) {
    const auto database = std::make_shared<SingleLevelDatabase>(std::move(level), difficulty);
    LevelDatabaseCollection::Instance().Add(database);
    Prepare(database->GetLevel(0), std::move(services));
}

LevelRun::~LevelRun() {
    session->Destroy();
    root->Destroy();
}

void LevelRun::Prepare(const LevelProxy& level, LevelServices services) {
    root = &SceneObject::Create("Level");
    bounds = &SceneObject::Create("Bounds", root.Get()).Add<UIElement>();
    bounds->SetSize(boundsSize);
    bounds->SetLocalPosition({0, -boundsSize.y / 2});
    SceneObject& muzzle = SceneObject::Create("Muzzle", root.Get());
    muzzle.SetLocalPosition({0, -muzzleDepth, 0});
    cannon = &SceneObject::Create("Cannon", root.Get()).Add<GameCannon>();
    cannon->muzzlePivot = &muzzle;
    session = std::make_unique<LevelSession>(level, std::move(services));
    board = session->MakeBoard();
    board->InitializePool(*root);
    session->Initialize(*board, *cannon, root.Get());
    board->FitToEnclosingElement(*bounds);
}

// Hangs the board as UI/GameView.xml does it on a screen of 640 x 1138, from which these numbers come.
void LevelRun::HangAsOnAPhone() {
    constexpr vec2 room{606, 538};
    constexpr float depth = 817, shortBoard = 392;
    const float scale = room.x / board->Size().x,
                height = board->TileSize *
                             (1 + static_cast<float>(board->GetLowestRowNr()) * BubbleTopology::LINE_DIST_FACTOR) -
                         board->GetTrimmedTop();
    const float drop = std::max(0.0f, shortBoard - height * scale);
    bounds->SetSize({room.x, room.y - drop});
    bounds->SetLocalPosition({0, -(room.y + drop) / 2});
    cannon->muzzlePivot->SetLocalPosition({0, -depth, 0});
    board->FitToEnclosingElement(*bounds);
}

void LevelRun::Aim(float degrees) { cannon->CalculateAim(cannon->PlaceAt(degrees)); }

bool LevelRun::Shoot(float degrees) {
    if (!cannon->InputEnabled) return false;
    Aim(degrees);
    cannon->Shoot.Raise(cannon->CurrentAimingState());
    if (!session->IsTurnResolving) return false;
    FinishTurn();
    return true;
}

void LevelRun::FinishTurn() {
    while (session->IsTurnResolving || session->Turn().PiecesAreMoving()) Scene::Current().Frame(frameTime);
}

void LevelRun::PlayAftermath() {
    const auto fiber = Fiber::Run(FiberHelper::RunParallel(
        {AfterMath::DetachRemainingPieces(session.get()), AfterMath::Run(session.get(), nullptr)}));
    while (!fiber->IsTerminated()) Scene::Current().Frame(frameTime);
    session->SetState(LevelSessionState::Completed);
}
