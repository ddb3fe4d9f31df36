#pragma once

#include "presentation/ViewTutorials.h"

class TutorialModelRegistry final : public ITutorialModelRegistry {
public:
    void AddModel(std::shared_ptr<ITutorialModel> model) override { models.Add(std::move(model)); }
    std::shared_ptr<ITutorialModel> GetModelById(std::string_view id) const override { return models.Get(id); }

private:
    TutorialIdRegistry<ITutorialModel> models{"TutorialModelRegistry"};
};

// Keeps a list in the settings, which follow the player.
class DefaultTutorialModel final : public ITutorialModel {
public:
    std::string_view Identifier() const override { return "DefaultTutorialModel"; }
    std::shared_ptr<ITutorialPersistLogic> CreatePersistLogic(UserSettingsGetter<TutorialPersistableState> state,
                                                              std::string persistId) const override;
};

// Which tours the player knows. The model of the first tour with an id decides how that is remembered.
class TutorialPersistence final : public ITutorialPersistence {
public:
    TutorialPersistence(std::shared_ptr<IUserSettings> settings, std::shared_ptr<ITutorialDatabase> database,
                        std::shared_ptr<ITutorialModelRegistry> models)
        : settings(std::move(settings)), database(std::move(database)), models(std::move(models)) {}

    bool HasCompletedTutorial(const std::string& persistId) const override;
    void AddCompletedTutorial(const std::string& persistId) override;
    void RemoveCompletedTutorial(const std::string& persistId) override;

private:
    std::shared_ptr<ITutorialPersistLogic> LogicFor(const std::string& persistId) const;  // null: never remembered

    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<ITutorialDatabase> database;
    std::shared_ptr<ITutorialModelRegistry> models;
};
