#include "liveops/eventmaps/quest/DailyQuestDialog.h"

#include "engine/assets/Resources.h"
#include "map/EventDialog.h"

void DailyQuestDialog::Describe(Description<DailyQuestDialog>& type) {
    type.Extends<UIView>().Field("dialog", &DailyQuestDialog::dialog);
}

UIViewState DailyQuestDialog::ShowView(const std::string& name, std::string message) {
    return UIViewManager::Instance().ShowViewInstance(Resources::Clone("DailyQuest/" + name).Need<UIView>(),
                                                      {std::move(message)});
}

void DailyQuestDialog::ViewLoad(const ViewParameters&) {
    const auto* message = Parameter<std::string>(0);
    if (message && !message->empty()) dialog->GetInstance<EventDialog>()->SetMessage(*message);
}
