#include "levelplay/flow/LoseLifeConsequence.h"

#include "engine/assets/Resources.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "inventory/InventoryItemMetaData.h"
#include "presentation/SoundDatabase.h"

void LoseLifeConsequenceDisplay::Describe(Description<LoseLifeConsequenceDisplay>& type) {
    type.Extends<QuitConsequencesDisplay>()
        .Field("heartIcons", &LoseLifeConsequenceDisplay::heartIcons)
        .Field("livesBeforeLabel", &LoseLifeConsequenceDisplay::livesBeforeLabel)
        .Field("livesAfterLabel", &LoseLifeConsequenceDisplay::livesAfterLabel);
}

Routine LoseLifeConsequenceDisplay::Show() {
    auto& sighs = SoundDatabase::Instance().catSadPerColor;
    if (!sighs.empty()) sighs.front().Play();
    return {};
}

void LoseLifeConsequenceDisplay::Initialize(int livesBefore, int livesAfter, const InventoryItemMetaData* heart) {
    livesBeforeLabel->SetText(std::to_string(livesBefore));
    livesAfterLabel->SetText(std::to_string(livesAfter));
    for (const auto& icon : heartIcons) {
        if (heart) heart->ConfigureSprite(*icon);
    }
}

std::shared_ptr<LevelSession> LoseLifeConsequencePlugin::Session() const {
    const auto getter = level.lock();
    return getter ? getter->GetCurrentLevelSession() : nullptr;
}

InventoryItem LoseLifeConsequencePlugin::Life() const {
    return Session()->IsTournamentLevel() ? InventoryItem::TournamentLife : InventoryItem::Life;
}

// A player without lives can't lose any. He may have begun with unlimited ones, which have ended since.
bool LoseLifeConsequencePlugin::WillShowConsequence() const {
    const auto session = Session();
    return session && !lives->HasUnlimitedLives() && !session->IsDailyQuestLevel() && !session->IsEndlessLevel() &&
           inventory->GetAmount(Life()) > 0;
}

QuitConsequencesDisplay& LoseLifeConsequencePlugin::CreateConsequencesDisplay() {
    auto& display =
        Resources::Clone("LoseLifeConsequences/LoseLifeConsequenceDisplay").Need<LoseLifeConsequenceDisplay>();
    const int left = inventory->GetAmount(Life());
    display.Initialize(left, left - 1, inventory->GetMetaData(Life()).get());
    return display;
}
