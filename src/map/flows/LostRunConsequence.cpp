#include "map/flows/LostRunConsequence.h"

#include "base/Text.h"
#include "engine/assets/Resources.h"
#include "platform/L.h"

void LostRunConsequenceDisplay::Describe(Description<LostRunConsequenceDisplay>& type) {
    type.Extends<QuitConsequencesDisplay>()
        .Field("fromLabel", &LostRunConsequenceDisplay::fromLabel)
        .Field("toLabel", &LostRunConsequenceDisplay::toLabel)
        .Field("steps", &LostRunConsequenceDisplay::steps)
        .Field("life", &LostRunConsequenceDisplay::life);
}

void LostRunConsequenceDisplay::Initialize(int level, bool costsLife) {
    fromLabel->SetText(Text::Fill(L::Get("Level {0}"), {std::to_string(level)}));
    toLabel->SetText(Text::Fill(L::Get("Level {0}"), {"1"}));
    life->SetActive(costsLife);
    if (!costsLife) steps->SetLocalPosition({0, steps->LocalPosition().y, 0});
}

int LostRunConsequencePlugin::LevelsAtStake() const {
    const auto level = std::dynamic_pointer_cast<EventPlayFlow>(flows->Top());
    return level ? level->LevelsAtStake() : 0;
}

QuitConsequencesDisplay& LostRunConsequencePlugin::CreateConsequencesDisplay() {
    auto& display =
        Resources::Clone("LoseLifeConsequences/LostRunConsequenceDisplay").Need<LostRunConsequenceDisplay>();
    display.Initialize(LevelsAtStake() + 1, life->WillShowConsequence());
    return display;
}
