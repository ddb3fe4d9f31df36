#include "presentation/tutorials/TutorialPersistence.h"

#include <algorithm>

// ---- The list

bool TutorialPersistableState::HasCompletedTutorial(const std::string& persistId) const {
    return std::ranges::find(completedTutorials, persistId) != completedTutorials.end();
}

bool TutorialPersistableState::AddCompletedTutorial(const std::string& persistId) {
    if (persistId.empty() || HasCompletedTutorial(persistId)) return false;
    completedTutorials.push_back(persistId);
    return true;
}

void TutorialPersistableState::RemoveCompletedTutorial(const std::string& persistId) {
    const auto found = std::ranges::find(completedTutorials, persistId);
    if (found != completedTutorials.end()) completedTutorials.erase(found);
}

void TutorialPersistableState::MergeFromOther(const TutorialPersistableState& newest, const TutorialPersistableState*) {
    for (const std::string& id : newest.completedTutorials) AddCompletedTutorial(id);
}

// ---- One tour

namespace {

// Remembers one tour in the player's settings. These may be replaced at any time, so they are looked up each time.
class DefaultTutorialPersistLogic final : public ITutorialPersistLogic {
public:
    DefaultTutorialPersistLogic(UserSettingsGetter<TutorialPersistableState> state, std::string persistId)
        : state(std::move(state)), persistId(std::move(persistId)) {}
    bool HasCompletedTutorial() const override { return state.Get().HasCompletedTutorial(persistId); }
    void AddCompletedTutorial() override { state.Get().AddCompletedTutorial(persistId); }
    void RemoveCompletedTutorial() override { state.Get().RemoveCompletedTutorial(persistId); }

private:
    UserSettingsGetter<TutorialPersistableState> state;
    std::string persistId;
};

}  // namespace

std::shared_ptr<ITutorialPersistLogic> DefaultTutorialModel::CreatePersistLogic(
    UserSettingsGetter<TutorialPersistableState> state, std::string persistId) const {
    return std::make_shared<DefaultTutorialPersistLogic>(std::move(state), std::move(persistId));
}

// ---- All tours

std::shared_ptr<ITutorialPersistLogic> TutorialPersistence::LogicFor(const std::string& persistId) const {
    const UserSettingsGetter<TutorialPersistableState> state(settings);
    for (const auto& tutorial : database->RegisteredTutorials()) {
        if (tutorial->persistId != persistId) continue;
        const auto model = models->GetModelById(tutorial->tutorialModelId);
        return model ? model->CreatePersistLogic(state, persistId) : nullptr;
    }
    return DefaultTutorialModel().CreatePersistLogic(state, persistId);
}

bool TutorialPersistence::HasCompletedTutorial(const std::string& persistId) const {
    const auto logic = LogicFor(persistId);
    return logic && logic->HasCompletedTutorial();
}

void TutorialPersistence::AddCompletedTutorial(const std::string& persistId) {
    const auto logic = LogicFor(persistId);
    if (!logic) return;
    logic->AddCompletedTutorial();
    if (logic->HasCompletedTutorial()) settings->SaveLocalSettings();
}

void TutorialPersistence::RemoveCompletedTutorial(const std::string& persistId) {
    const auto logic = LogicFor(persistId);
    if (!logic) return;
    logic->RemoveCompletedTutorial();
    if (!logic->HasCompletedTutorial()) settings->SaveLocalSettings();
}
