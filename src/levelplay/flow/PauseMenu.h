#pragma once

#include "boot/FlowStack.h"
#include "levelplay/flow/QuitConsequences.h"
#include "levelplay/session/LevelSession.h"
#include "ui/Dialogs.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"

// The menu of a paused level. Its switches work by themselves; its buttons lead back to the level, or to the map.
class PauseMenuView final : public UIView {
public:
    static void Describe(Description<PauseMenuView>& type);

    Event<> DismissButtonClicked, GoToMapButtonClicked;
    void SetLevelDisplayName(std::string name) { dialog->GetInstance<DialogFrame>()->SetTitle(std::move(name)); }
    void SetObjectiveText(std::string text) { objectiveText->SetText(std::move(text)); }

private:
    void DismissButton() { DismissButtonClicked.Raise(); }
    void GoToMapButton() { GoToMapButtonClicked.Raise(); }

    Handle<UIInstantiator> dialog;
    Handle<UILabel> objectiveText;
};

// Asks a player who has begun to play whether he wants to leave, and says what that costs.
class QuitLevelView final : public ViewWithConsequences {
public:
    static void Describe(Description<QuitLevelView>& type);

    Event<> DismissButtonClicked, ContinueButtonClicked;  // stays, leaves
    void SetGoalsLeft(std::string text) { goalsLeftLabel->SetText(std::move(text)); }

private:
    void DismissButton() { DismissButtonClicked.Raise(); }
    void ContinueButton() { ContinueButtonClicked.Raise(); }

    Handle<UILabel> goalsLeftLabel;
};

// Leads back into the level, or abandons it.
class PauseMenuFlow final : public IFlow, public std::enable_shared_from_this<PauseMenuFlow> {
public:
    PauseMenuFlow(std::shared_ptr<LevelSession> session, std::shared_ptr<IQuitConsequencesController> consequences)
        : session(std::move(session)), consequences(std::move(consequences)) {}
    Routine Run() override;

private:
    Routine ShowMenu(EnumeratorResult<bool> goesToMap);
    Routine AskToQuit(EnumeratorResult<bool> quits);

    std::shared_ptr<LevelSession> session;
    std::shared_ptr<IQuitConsequencesController> consequences;
};
