#include "levels/TutorialStep.h"

#include "platform/L.h"

void TutorialStep::Describe(Description<TutorialStep>& type) {
    type.Field("activeTiles", &TutorialStep::activeTiles)
        .Field("message", &TutorialStep::message)
        .Field("dismissType", &TutorialStep::dismissType)
        .Field("useBoosterType", &TutorialStep::useBoosterType)
        .Field("pointAtTile", &TutorialStep::pointAtTile)
        .Field("slowAiming", &TutorialStep::slowAiming)
        .Field("highlightShooter", &TutorialStep::highlightShooter)
        .Field("highlightPowercats", &TutorialStep::highlightPowercats)
        .Field("highlightBasket", &TutorialStep::highlightBasket)
        .Field("showTraceLine", &TutorialStep::showTraceLine)
        .Field("highlightFinger", &TutorialStep::highlightFinger);
}

std::string TutorialStep::Message() const { return L::Get(message); }
