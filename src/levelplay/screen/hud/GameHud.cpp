#include "levelplay/screen/hud/GameHud.h"

#include "base/Text.h"
#include "inventory/CurrencyOverlay.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/screen/LevelEffects.h"
#include "levelplay/session/ExperienceSettings.h"
#include "levelplay/session/LevelConfig.h"
#include "levels/MainProgressionManager.h"
#include "platform/L.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberAnimation.h"
#include "ui/UIViewManager.h"

void GameHud::Describe(Description<GameHud>& type) {
    type.Extends<LevelComponent>()
        .Field("scoreLabel", &GameHud::scoreLabel)
        .Field("goalLabel", &GameHud::goalLabel)
        .Field("m_StarMeter", &GameHud::m_StarMeter)
        .Field("rowsLabel", &GameHud::rowsLabel)
        .Field("goals", &GameHud::goals)
        .Field("rows", &GameHud::rows);
    type.Field("pauseButton", &GameHud::pauseButton)
        .Field("savedKittenEffectTarget", &GameHud::savedKittenEffectTarget)
        .Field("kittenIconBouncePivot", &GameHud::kittenIconBouncePivot)
        .Field("kittenIconBounceCurve", &GameHud::kittenIconBounceCurve);
}

void GameHud::LevelBegins() {
    kittensOnTheirWay = 0;
    const bool isEndless = session->IsEndlessLevel();
    if (goals) goals->SetActive(!isEndless);
    if (rows) rows->SetActive(isEndless);
    if (m_StarMeter) m_StarMeter->Owner().SetActive(!isEndless);
    if (isEndless) {
        On(session->Turn().TurnCompleted, [this] { ShowRows(); });
        return ShowRows();
    }
    On(session->Turn().PieceCleared, [this](TWPiece& piece, int, const HitMark&) { HandlePieceCleared(piece); });
    On(session->PointsChanged, [this](int) { uiIsDirty = true; });
    ShowScore();
    ShowGoals(0);
    if (m_StarMeter) Begin(*m_StarMeter);
}

void GameHud::Update() {
    LevelComponent::Update();
    if (std::exchange(uiIsDirty, false)) ShowScore();
    // While something is for sale, the bar of coins stands in the place of the stars.
    if (m_StarMeter && session && !session->IsEndlessLevel())
        m_StarMeter->Owner().SetActive(!UIViewManager::Exists() ||
                                       !UIViewManager::Instance().FindOverlay<CurrencyOverlay>());
}

void GameHud::ShowScore() { scoreLabel->SetText(L::FormatNumber(session->Points())); }

void GameHud::ShowGoals(int collected) {
    goalLabel->SetText(fmt::format("{} / {}", collected, session->TotalGoalAmount()));
}

void GameHud::ShowRows() {
    const int cleared = session->Turn().Board().GetNumberOfRowsClearedByPlayer();
    if (rowsLabel) rowsLabel->SetText(Text::Fill(L::Get("{0} rows"), {std::to_string(cleared)}));
}

void GameHud::HandlePieceCleared(TWPiece& piece) {
    if (!IsExactly<GoalPiece>(piece)) return;
    ++kittensOnTheirWay;
    const auto* progression = MainProgressionManager::Instance();
    const auto& pace =
        ExperienceSettings::Instance().GetActive(LevelConfig<ExperienceConfig>(session->Services()),
                                                 progression ? progression->GetFarthestUnlockedLevelIndex() : 0);
    const SavedKittenEffect::Parameters flight{piece.Owner().Position(), savedKittenEffectTarget, piece.GetMatchFlag(),
                                               pace.kittenFlyToHudDuration, [self = Handle<GameHud>(this)] {
                                                   if (self && self->session) self->KittenArrived();
                                               }};
    if (!EffectPool::Instance().SpawnEffect("SavedKittenEffect", piece.Owner().Position(), Owner().Layer(), {flight}))
        KittenArrived();
}

void GameHud::KittenArrived() {
    --kittensOnTheirWay;
    ShowGoals(session->LevelGoalPiecesCollected() - kittensOnTheirWay);
    if (SpawnedEffect* effect =
            EffectPool::Instance().SpawnEffect("CollectEffect", kittenIconBouncePivot->Position(), Owner().Layer()))
        effect->Owner().SetPosition(kittenIconBouncePivot->Position() - vec3(0, 0, 10));
    bounceFiber.Start(
        FiberAnimation::ScaleTransform(kittenIconBouncePivot, vec3(0), vec3(1), kittenIconBounceCurve, 0));
}
