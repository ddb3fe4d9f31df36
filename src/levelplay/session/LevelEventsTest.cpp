#include "levelplay/session/LevelEvents.h"

#include "levelplay/session/LevelTest.h"

TEST_F(LevelTest, EventsTellToWhichMapOrGateALevelBelongs) {
    const BasicMissionEventBase onTheWay(LevelProxy("Main", {3})), inAGate(LevelProxy("Main", {20, 1}));
    EXPECT_EQ(onTheWay.levelCollection, onTheWay.levelDatabaseName);
    EXPECT_EQ(inAGate.levelCollection, "TwinIslands");
    EXPECT_EQ(inAGate.levelDatabaseName, onTheWay.levelDatabaseName);
}
