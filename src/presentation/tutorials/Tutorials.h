#pragma once

#include <map>

#include "analytics/Analytics.h"
#include "presentation/tutorials/TutorialPersistence.h"
#include "presentation/tutorials/TutorialStepPlayer.h"
#include "ui/UIViewManager.h"

class TutorialConditionRegistry final : public ITutorialConditionRegistry {
public:
    void AddCondition(std::shared_ptr<ITutorialCondition> condition) override { conditions.Add(std::move(condition)); }
    std::shared_ptr<ITutorialCondition> GetConditionById(std::string_view id) const override {
        return conditions.Get(id);
    }

private:
    TutorialIdRegistry<ITutorialCondition> conditions{"TutorialConditionRegistry"};
};

// Starts the first tour that may begin, whenever a view has come or gone, and leads through it.
class Tutorials final : public ITutorials {
public:
    Tutorials(UIViewManager& viewManager, std::shared_ptr<ITutorialDatabase> database,
              std::shared_ptr<ITutorialPersistence> persistence, std::shared_ptr<ITutorialConditionRegistry> conditions,
              std::shared_ptr<ITutorialModelRegistry> models, std::shared_ptr<IAnalytics> analytics);
    ~Tutorials() override { fiber->Terminate(); }

    std::shared_ptr<TutorialDefinition> RunningTutorial() const override { return running; }
    bool CanRunTutorialDefinition(const TutorialDefinition& definition) const override;
    void TryToRunTutorialDefinition(std::shared_ptr<TutorialDefinition> definition) override;

private:
    void WhenViewChanged(UIView& view);
    void TryStartTutorialOnView();
    bool MeetsCondition(const TutorialDefinition& definition) const;
    Routine Run(std::shared_ptr<TutorialDefinition> definition);

    std::shared_ptr<ITutorialDatabase> database;
    std::shared_ptr<ITutorialPersistence> persistence;
    std::shared_ptr<ITutorialConditionRegistry> conditions;
    std::shared_ptr<ITutorialModelRegistry> models;
    std::shared_ptr<IAnalytics> analytics;
    TutorialIdRegistry<ITutorialViewEventHandler> viewEventHandlers{"TutorialViewEventHandlerRegistry"};
    std::shared_ptr<TutorialIdRegistry<ITutorialDataProvider>> dataProviders =
        std::make_shared<TutorialIdRegistry<ITutorialDataProvider>>("TutorialDataProviderRegistry");
    TutorialStepPlayer steps{dataProviders};

    std::shared_ptr<TutorialDefinition> running;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    Subscription pushed, popped;
    std::map<const UIView*, Subscription> ready;
};
