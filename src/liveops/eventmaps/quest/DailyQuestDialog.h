#pragma once

#include "runtime/Routine.h"
#include "ui/Instantiator.h"
#include "ui/UIViewManager.h"

// A dialog of the daily quest. The templates differ in their pictures and texts. A text that is only known at run time
// is passed as `message`.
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
