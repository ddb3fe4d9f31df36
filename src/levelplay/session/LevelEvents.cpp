#include "levelplay/session/LevelEvents.h"

#include <algorithm>

#include "levelplay/session/LevelSession.h"
#include "levels/LevelDatabase.h"
#include "levels/MainProgressionManager.h"

BasicMissionEventBase::BasicMissionEventBase(const LevelSession& session) : BasicMissionEventBase(session.Level()) {
    isTutorial = session.IsTutorial();
    levelGoalPiecesTotal = session.TotalGoalAmount();
}

BasicMissionEventBase::BasicMissionEventBase(const LevelProxy& level) {
    const auto database = level.RootDatabase();
    if (const auto* progression = MainProgressionManager::Instance())
        availableMainMapLevels = progression->MaxAvailableLevelHumanNumber();
    isHard = level.GetLevelDifficulty() == LevelDifficulty::Hard;
    levelDatabaseName = database->GetMapAndLevelsIdentifier().Text();
    const LevelProxy group = level.CreateParentProxy();  // the gate to whose levels it belongs
    levelCollection = group.IsValid() ? group.LevelAssetName() : levelDatabaseName;
    levelDatabaseRevision = database->DatabaseRevision();
    assetBundleName = database->AssetBundleFilenameForAnalytics();
    assetBundleUrl = database->AssetBundleURL();
    levelFilename = level.LevelAssetName();
    levelNumber = level.HumanNumber();
    if (const auto asset = std::dynamic_pointer_cast<LevelAsset>(level.GetLevelAsset())) {
        levelHash = asset->contentHash;
        levelType = asset->LevelType();
    }
}

void BasicMissionEventBase::Describe(Description<BasicMissionEventBase>& type) {
    type.Extends<BasicEvent>();
    type.Parameter("AssetBundleName", &BasicMissionEventBase::assetBundleName)
        .Parameter("AssetBundleUrl", &BasicMissionEventBase::assetBundleUrl)
        .Parameter("AvailableMainMapLevels", &BasicMissionEventBase::availableMainMapLevels, requiredParameter)
        .Parameter("IsHard", &BasicMissionEventBase::isHard)
        .Parameter("IsTutorial", &BasicMissionEventBase::isTutorial)
        .Parameter("LevelCollection", &BasicMissionEventBase::levelCollection)
        .Parameter("LevelDatabaseName", &BasicMissionEventBase::levelDatabaseName)
        .Parameter("LevelDatabaseRevision", &BasicMissionEventBase::levelDatabaseRevision)
        .Parameter("LevelFilename", &BasicMissionEventBase::levelFilename)
        .Parameter("LevelGoalPiecesTotal", &BasicMissionEventBase::levelGoalPiecesTotal)
        .Parameter("LevelHash", &BasicMissionEventBase::levelHash)
        .Parameter("LevelNumber", &BasicMissionEventBase::levelNumber)
        .Parameter("LevelType", &BasicMissionEventBase::levelType)
        .Parameter("GateNumber", &BasicMissionEventBase::gateNumber);
}

void BasicMissionEvent::Describe(Description<BasicMissionEvent>& type) {
    type.Extends<BasicMissionEventBase>();
    type.Parameter("LevelSecondsAimed", &BasicMissionEvent::levelSecondsAimed)
        .Parameter("LevelSeed", &BasicMissionEvent::levelSeed);
}

PowerComboEvent::PowerComboEvent(LevelSession& session) : BasicMissionEvent(session) {
    const PowerComboStats& stats = session.Stats().GetPowercomboStats();
    const auto enabled = session.AdjustedEnabledPowerupColors();
    powersUsedCount = stats.CatsInCombo();
    purchaseCount = stats.PurchasedCatsInCombo();
    availableCount = static_cast<int>(enabled.size());
    const auto tell = [&](std::optional<int>& parameter, const MatchFlag& color, int value) {
        if (std::ranges::find(enabled, color) != enabled.end()) parameter = value;
    };
    tell(blue, MatchFlag::Blue, stats.Blue);
    tell(red, MatchFlag::Red, stats.Red);
    tell(green, MatchFlag::Green, stats.Green);
    tell(yellow, MatchFlag::Yellow, stats.Yellow);
}

void PowerComboEvent::Describe(Description<PowerComboEvent>& type) {
    type.Extends<BasicMissionEvent>().With(AnalyticsEvent{"powerCombo"});
    type.Parameter("Blue", &PowerComboEvent::blue)
        .Parameter("Green", &PowerComboEvent::green)
        .Parameter("Red", &PowerComboEvent::red)
        .Parameter("Yellow", &PowerComboEvent::yellow)
        .Parameter("PowersUsedCount", &PowerComboEvent::powersUsedCount)
        .Parameter("PurchaseCount", &PowerComboEvent::purchaseCount)
        .Parameter("AvailableCount", &PowerComboEvent::availableCount);
}

void TapToSkipButtonClickedEvent::Describe(Description<TapToSkipButtonClickedEvent>& type) {
    type.Extends<BasicMissionEvent>().With(AnalyticsEvent{"tapToSkipButtonClicked"});
}

void SeagullSeenEvent::Describe(Description<SeagullSeenEvent>& type) {
    type.Extends<BasicEvent>().With(AnalyticsEvent{"SeagullSeen"});
    type.Parameter("WasHit", &SeagullSeenEvent::wasHit);
}
