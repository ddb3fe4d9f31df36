#include "liveops/endless/climb/Checkpoints.h"

#include <algorithm>

#include "base/Lists.h"
#include "engine/assets/Resources.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/boosters/BoosterLogic.h"

const EndlessChallengeSetup::EndlessChallengeBonusInfo* EndlessChallengeSetup::InfoOf(
    EndlessChallengeBonusType type) const {
    const auto found = std::ranges::find(endlessChallengeBonusInfos, type, &EndlessChallengeBonusInfo::type);
    return found == endlessChallengeBonusInfos.end() ? nullptr : &*found;
}

// ---- A checkpoint

void EndlessCheckpoint::Describe(Description<EndlessCheckpoint>& type) {
    type.Extends<Component>()
        .Field("rowLabel", &EndlessCheckpoint::rowLabel)
        .Field("number", &EndlessCheckpoint::number)
        .Field("rewards", &EndlessCheckpoint::rewards);
    type.Field("bonusTemplate", &EndlessCheckpoint::bonusTemplate)
        .Field("rewardGrid", &EndlessCheckpoint::rewardGrid)
        .Field("cardHeight", &EndlessCheckpoint::cardHeight);
}

void EndlessCheckpoint::Show(int newRow, const EndlessChallengeCheckpointData& newData, Handle<GameView> newScreen) {
    row = newRow;
    screen = newScreen;
    data = newData;
    rowLabel->SetText(std::to_string(row));
    const auto count = static_cast<float>(data.EndlessChallengeBonuses.size() + data.InventoryBonuses.size());
    float y = (count - 1) * cardHeight / 2;
    for (const EndlessChallengeBonus& bonus : data.EndlessChallengeBonuses) {
        const auto* info = EndlessChallengeSetup::Instance().InfoOf(bonus.Type);
        SceneObject& card = SceneObject::Clone(bonusTemplate->Owner(), rewards.Get());
        card.SetActive(true);
        card.SetLocalPosition({0, y, 0});
        auto& item = card.Need<RewardItem>();
        if (info) item.icon->SetSpriteName(info->checkpointSprite);
        item.label->SetText(std::to_string(bonus.Amount));
        bonuses.push_back(&card);
        y -= cardHeight;
    }
    if (data.InventoryBonuses.empty()) return rewardGrid->Owner().SetActive(false);
    const auto items = static_cast<float>(data.InventoryBonuses.size());
    auto& area = rewardGrid->Owner().Need<UIElement>();
    area.SetSizeAndDoLayout({area.Size().x, items * cardHeight});
    rewardGrid->Owner().SetLocalPosition({0, y - (items - 1) * cardHeight / 2, 0});
    rewardGrid->Initialize(data.InventoryBonuses, false);
}

// Places the number and the rewards in the middle between the board's ropes and the edge of the window, but never far
// from the ropes.
void EndlessCheckpoint::Update() {
    if (!screen || !screen->SharedSession()) return;
    const float ropes = screen->Board().Size().x / 2, widest = 52,
                edge = screen->Element().Size().x / Owner().Parent()->LocalScale().x / 2;
    const float distance = std::min((ropes + edge) / 2, ropes + widest);
    const vec3 left = number->LocalPosition(), right = rewards->LocalPosition();
    number->SetLocalPosition({-distance, left.y, left.z});
    rewards->SetLocalPosition({distance, right.y, right.z});
}

void EndlessCheckpoint::GiveItems(IInventoryManager& inventory, EndlessRun& run) const {
    inventory.Add(data.InventoryBonuses, "EndlessChallenge checkpoint");
    ++run.checkpointsReached;
    for (const ItemAmount& item : data.InventoryBonuses) {
        if (item.ItemId == InventoryItem::BoosterRainbowBubble) run.rainbows += item.Amount;
        if (item.ItemId == InventoryItem::BoosterFinalPower) run.finalPowers += item.Amount;
        if (item.ItemId == InventoryItem::Coin) run.coins += item.Amount;
    }
}

Routine EndlessCheckpoint::Collect(std::shared_ptr<EndlessRun> run, std::vector<ItemAmount> later) {
    for (std::size_t i = 0; i < data.EndlessChallengeBonuses.size(); ++i) {
        bonuses[i]->SetActive(false);
        co_yield GiveBonus(data.EndlessChallengeBonuses[i], run);
    }
    if (!data.InventoryBonuses.empty() && screen) co_yield rewardGrid->Animate(false, true, std::move(later));
}

Routine EndlessCheckpoint::GiveBonus(EndlessChallengeBonus bonus, std::shared_ptr<EndlessRun> run) {
    const auto* info = EndlessChallengeSetup::Instance().InfoOf(bonus.Type);
    const SceneObject* logic = info ? Resources::LoadTemplate(info->logicPrefab) : nullptr;
    if (bonus.Type == EndlessChallengeBonusType::VariableExtraMoves) {
        run->extraMoves += bonus.Amount;
        co_yield BoosterLogic::ResolveBooster(logic, screen, [bonus](BoosterLogic& copy) {
            if (auto* balls = dynamic_cast<VariableExtraMovesLogic*>(&copy)) balls->SetAmount(bonus.Amount);
        });
        co_return;
    }
    ++(bonus.Type == EndlessChallengeBonusType::CookieJarFillUp ? run->fullJars : run->smallJars);
    for (int i = 0; i < bonus.Amount; ++i) co_yield BoosterLogic::ResolveBooster(logic, screen);
}

// ---- All of them

int EndlessChallengeGameBoard::RowOfCheckpoint(const std::vector<EndlessChallengeCheckpointData>& checkpoints,
                                               int number) {
    const auto count = static_cast<int>(checkpoints.size());
    return checkpoints.back().PositionAtRow * (number / count) +
           checkpoints[static_cast<std::size_t>(number % count)].PositionAtRow;
}

void EndlessChallengeGameBoard::RowsCameOnTop() {
    for (const auto& checkpoint : endlessCheckPoints) AlignToRow(*checkpoint);
    const auto& checkpoints = run->checkpoints;
    if (checkpoints.empty()) return;
    for (int row; (row = RowOfCheckpoint(checkpoints, positionIntervalCounter)) <= TotalRows();
         ++positionIntervalCounter)
        SpawnEndlessCheckpoint(row,
                               checkpoints[static_cast<std::size_t>(positionIntervalCounter) % checkpoints.size()]);
}

void EndlessChallengeGameBoard::SpawnEndlessCheckpoint(int row, const EndlessChallengeCheckpointData& data) {
    const auto& original = EndlessChallengeSetup::Instance().endlessCheckpoint;
    if (!original) return;
    auto& checkpoint = SceneObject::Clone(*original, &Root()).Need<EndlessCheckpoint>();
    checkpoint.Owner().SetLayerOfTree(Root().Layer());
    checkpoint.Show(row, data, session.Screen);
    endlessCheckPoints.push_back(&checkpoint);
    AlignToRow(checkpoint);
}

// Checkpoints count rows from the bottom, and the board counts them from the top.
void EndlessChallengeGameBoard::AlignToRow(EndlessCheckpoint& checkpoint) const {
    const int row = TotalRows() - checkpoint.Row();
    const int tile = Topology().GetIndexFromCoord({0, row});
    checkpoint.Owner().SetLocalPosition({0, GetTilePosition(tile).y, 0});
}

Routine EndlessChallengeGameBoard::TurnEnded() {
    run->rows = std::max(run->rows, GetNumberOfRowsClearedByPlayer());
    run->goodMoves = session.GoodMoves();
    handler->TrySetHighestRow(run->rows);
    return CollectAllCheckPoints();
}

Routine EndlessChallengeGameBoard::CollectAllCheckPoints() {
    const auto isAhead = [this](const auto& checkpoint) { return checkpoint->Row() > run->rows; };
    const auto ahead = std::ranges::find_if(endlessCheckPoints, isAhead);
    const std::vector<Handle<EndlessCheckpoint>> reached(endlessCheckPoints.begin(), ahead);
    endlessCheckPoints.erase(endlessCheckPoints.begin(), ahead);
    // The player gets the items of all checkpoints before the first one is shown, because he may close the game
    // meanwhile.
    std::vector<ItemAmount> later;
    for (const auto& checkpoint : reached) {
        checkpoint->GiveItems(*inventory, *run);
        AppendTo(later, checkpoint->Items());
    }
    for (const auto& checkpoint : reached) {
        later.erase(later.begin(), later.begin() + std::ssize(checkpoint->Items()));
        co_yield checkpoint->Collect(run, later);
        if (checkpoint) checkpoint->Owner().Destroy();
    }
}
