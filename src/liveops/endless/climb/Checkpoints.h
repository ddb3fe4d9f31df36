#pragma once

#include <string>
#include <vector>

#include "inventory/SagaRewardGrid.h"
#include "levelplay/board/EndlessBoard.h"
#include "levelplay/screen/GameView.h"
#include "liveops/endless/EndlessChallenge.h"
#include "platform/ConfigProvider.h"
#include "runtime/SingletonAsset.h"

class IInventoryManager;

// What each bonus looks like, and does: Resources/EndlessChallengeSetup.xml.
class EndlessChallengeSetup final : public SingletonAsset<EndlessChallengeSetup> {
public:
    static constexpr std::string_view resourcePath = "EndlessChallengeSetup";

    struct EndlessChallengeBonusInfo {
        static void Describe(auto& type) {
            type.Field("type", &EndlessChallengeBonusInfo::type)
                .Field("logicPrefab", &EndlessChallengeBonusInfo::logicPrefab)
                .Field("checkpointSprite", &EndlessChallengeBonusInfo::checkpointSprite);
        }
        EndlessChallengeBonusType type = EndlessChallengeBonusType::VariableExtraMoves;
        std::string logicPrefab;       // the path of a BoosterLogic
        std::string checkpointSprite;  // in the atlas of the checkpoint's bonus
    };
    static void Describe(auto& type) {
        type.template Extends<Asset>()
            .Field("endlessCheckpoint", &EndlessChallengeSetup::endlessCheckpoint)
            .Field("endlessChallengeBonusInfos", &EndlessChallengeSetup::endlessChallengeBonusInfos);
    }
    const EndlessChallengeBonusInfo* InfoOf(EndlessChallengeBonusType type) const;  // null when there is none

    Handle<SceneObject> endlessCheckpoint;
    std::vector<EndlessChallengeBonusInfo> endlessChallengeBonusInfos;
};

// A line over the board, with its row's number at one wall and its rewards at the other.
class EndlessCheckpoint final : public Component {
public:
    static void Describe(Description<EndlessCheckpoint>& type);
    void Show(int row, const EndlessChallengeCheckpointData& data, Handle<GameView> screen);
    int Row() const { return row; }

    void GiveItems(IInventoryManager& inventory, EndlessRun& run) const;
    // Shows it, and gives what helps at once. The player has its items already, and those that he sees `later`.
    Routine Collect(std::shared_ptr<EndlessRun> run, std::vector<ItemAmount> later);
    const std::vector<ItemAmount>& Items() const { return data.InventoryBonuses; }

protected:
    void Update() override;

private:
    Routine GiveBonus(EndlessChallengeBonus bonus, std::shared_ptr<EndlessRun> run);

    Handle<UILabel> rowLabel;
    Handle<SceneObject> number, rewards;  // at the walls
    Handle<RewardItem> bonusTemplate;
    Handle<SagaRewardGrid> rewardGrid;
    float cardHeight = 66;

    Handle<GameView> screen;  // null in tools and tests
    int row = 0;
    EndlessChallengeCheckpointData data;
    std::vector<Handle<SceneObject>> bonuses;
};

class EndlessChallengeGameBoard final : public EndlessBoard {
public:
    EndlessChallengeGameBoard(LevelSession& session, std::shared_ptr<EndlessChallengeHandler> handler,
                              std::shared_ptr<IInventoryManager> inventory, std::shared_ptr<EndlessRun> run)
        : EndlessBoard(session),
          session(session),
          handler(std::move(handler)),
          inventory(std::move(inventory)),
          run(std::move(run)) {}

    // The row of a checkpoint. After the end of the list the same distances begin again.
    static int RowOfCheckpoint(const std::vector<EndlessChallengeCheckpointData>& checkpoints, int number);

private:
    void RowsCameOnTop() override;
    Routine TurnEnded() override;
    Routine CollectAllCheckPoints();
    void SpawnEndlessCheckpoint(int row, const EndlessChallengeCheckpointData& data);
    void AlignToRow(EndlessCheckpoint& checkpoint) const;

    LevelSession& session;
    std::shared_ptr<EndlessChallengeHandler> handler;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<EndlessRun> run;
    std::vector<Handle<EndlessCheckpoint>> endlessCheckPoints;
    int positionIntervalCounter = 0;
};
