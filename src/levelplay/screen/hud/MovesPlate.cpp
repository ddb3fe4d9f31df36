#include "levelplay/screen/hud/MovesPlate.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/app/Time.h"
#include "levelplay/screen/GameView.h"
#include "platform/L.h"

void MovesPlate::Describe(Description<MovesPlate>& type) {
    type.Extends<LevelComponent>()
        .Field("plate", &MovesPlate::plate)
        .Field("fewColor", &MovesPlate::fewColor)
        .Field("lastColor", &MovesPlate::lastColor)
        .Field("throb", &MovesPlate::throb);
}

void MovesPlate::LevelBegins() {
    shown = session->BallQueue().BallsLeft();
    few = std::max(last, shown / 4);
    On(session->BallQueue().BallsLeftChanged, [this] { Show(); });
    On(session->StateChanged, [this](LevelSession&) { Show(); });
    Show();
}

// Colours the plate by the number of balls. Those that are paid out after a victory are no reason to warn.
void MovesPlate::Show() {
    const int before = shown;
    shown = session->BallQueue().BallsLeft();
    const bool isWon = session->SessionState() == LevelSessionState::ReadyForAftermath ||
                       session->SessionState() == LevelSessionState::Completed;
    plate->SetColor(isWon || shown > few ? Color::white : shown > last ? fewColor : lastColor);
    if (!isWon && before > few && shown <= few && shown > 0)
        session->Screen->announcer->Say("FewBallsLeft", {Text::Fill(L::Get("{0} left!"), {std::to_string(shown)})});
}

void MovesPlate::Update() {
    LevelComponent::Update();
    const bool isThrobbing =
        session && session->SessionState() == LevelSessionState::Playing && shown > 0 && shown <= last;
    time = isThrobbing ? time + Time::Delta() : 0;
    Owner().SetLocalScale(isThrobbing ? throb.Evaluate(time) : 1);
}
