#pragma once

#include "runtime/Routine.h"
#include "ui/Instantiator.h"
#include "ui/UIViewManager.h"

// What the daily quest has to say. The templates of its dialogs differ in their pictures and texts; one that is only
// known then comes as a parameter.
class DailyQuestDialog final : public UIView {
public:
    static void Describe(Description<DailyQuestDialog>& type);
    static UIViewState ShowView(const std::string& name, std::string message = {});
    static Routine Show(std::string name, std::string message = {}) {  // until it has gone
        return ShowView(name, std::move(message)).WaitForClose();
    }

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UIInstantiator> dialog;
};
