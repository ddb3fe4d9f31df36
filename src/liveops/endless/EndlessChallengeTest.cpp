#include "liveops/endless/EndlessChallenge.h"

#include "levelplay/session/LevelTest.h"
#include "liveops/endless/climb/Checkpoints.h"

// Others come after the last one, each as far from the one before as the first time.
TEST(EndlessCheckpoints, AreRepeatedForEver) {
    const std::vector<EndlessChallengeCheckpointData> checkpoints{{5}, {12}, {20}};
    std::string rows;
    for (int i = 0; i < 9; ++i) rows += std::to_string(EndlessChallengeGameBoard::RowOfCheckpoint(checkpoints, i)) + " ";
    EXPECT_EQ(rows, "5 12 20 25 32 40 45 52 60 ");
}
