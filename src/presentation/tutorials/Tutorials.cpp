#include "presentation/tutorials/Tutorials.h"

#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "engine/assets/Resources.h"
#include "presentation/ViewTutorialsSystemBuilder.h"

namespace {

struct TutorialEvent {
    std::string tutorialName, folderId;
    std::optional<std::string> conditionId;
    static void Describe(auto& type) {
        type.Parameter("TutorialName", &TutorialEvent::tutorialName).Parameter("FolderId", &TutorialEvent::folderId);
        type.Parameter("ConditionId", &TutorialEvent::conditionId);
    }
};
struct TutorialStartedAnalyticsEvent : TutorialEvent {
    static void Describe(auto& type) { type.template Extends<TutorialEvent>().With(AnalyticsEvent{"tutorialStarted"}); }
};
struct TutorialEndedAnalyticsEvent : TutorialEvent {
    static void Describe(auto& type) { type.template Extends<TutorialEvent>().With(AnalyticsEvent{"tutorialEnded"}); }
};
struct TutorialStepAnalyticsEvent {
    std::string tutorialStepName, viewName, stepAction;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"tutorialStep"})
            .Parameter("TutorialStepName", &TutorialStepAnalyticsEvent::tutorialStepName);
        type.Parameter("ViewName", &TutorialStepAnalyticsEvent::viewName)
            .Parameter("StepAction", &TutorialStepAnalyticsEvent::stepAction);
    }
};

// Switches a tour off.
class TutorialDisableCondition final : public ITutorialCondition {
public:
    std::string_view Identifier() const override { return "ViewTutorials/DisableTutorial"; }
    bool CanRun() const override { return false; }
};

}  // namespace

// ---- What authors write

void TutorialDefinition::Describe(Description<TutorialDefinition>& type) {
    type.Extends<Asset>()
        .Field("steps", &TutorialDefinition::steps)
        .Field("persistId", &TutorialDefinition::persistId)
        .Field("persistBehaviour", &TutorialDefinition::persistBehaviour)
        .Field("tutorialConditionId", &TutorialDefinition::tutorialConditionId)
        .Field("tutorialEventsId", &TutorialDefinition::tutorialEventsId)
        .Field("tutorialModelId", &TutorialDefinition::tutorialModelId);
}

void TutorialsDatabase::Describe(Description<TutorialsDatabase>& type) {
    type.Extends<Asset>().Field("tutorialDefinitions", &TutorialsDatabase::tutorialDefinitions);
}

TutorialDatabase::TutorialDatabase()
    : TutorialDatabase(Resources::Load<TutorialsDatabase>(TutorialsDatabase::resourcePath)) {}

const std::vector<std::shared_ptr<TutorialDefinition>>& TutorialDatabase::RegisteredTutorials() const {
    static const std::vector<std::shared_ptr<TutorialDefinition>> none;
    return database ? database->tutorialDefinitions : none;
}

// ---- Which one begins

Tutorials::Tutorials(UIViewManager& viewManager, std::shared_ptr<ITutorialDatabase> tutorials,
                     std::shared_ptr<ITutorialPersistence> tutorialPersistence,
                     std::shared_ptr<ITutorialConditionRegistry> conditionRegistry,
                     std::shared_ptr<ITutorialModelRegistry> modelRegistry, std::shared_ptr<IAnalytics> events)
    : database(std::move(tutorials)),
      persistence(std::move(tutorialPersistence)),
      conditions(std::move(conditionRegistry)),
      models(std::move(modelRegistry)),
      analytics(std::move(events)) {
    pushed = viewManager.onViewStackPush.Subscribe([this](UIView& view) { WhenViewChanged(view); });
    popped = viewManager.onViewStackPop.Subscribe([this](UIView& view) { WhenViewChanged(view); });
}

void Tutorials::WhenViewChanged(UIView& view) {
    if (auto* late = dynamic_cast<ITutorialViewReady*>(&view))
        ready[&view] = late->OnViewReady.Subscribe([this] { TryStartTutorialOnView(); });
    else
        TryStartTutorialOnView();
}

void Tutorials::TryStartTutorialOnView() {
    if (running) return;
    for (const auto& tutorial : database->RegisteredTutorials()) {
        if (CanRunTutorialDefinition(*tutorial)) return TryToRunTutorialDefinition(tutorial);
    }
}

bool Tutorials::CanRunTutorialDefinition(const TutorialDefinition& tutorial) const {
    return !running && !tutorial.steps.empty() && !persistence->HasCompletedTutorial(tutorial.persistId) &&
           TutorialStepPlayer::IsViewNameOnTop(tutorial.steps.front().viewName) && MeetsCondition(tutorial);
}

bool Tutorials::MeetsCondition(const TutorialDefinition& tutorial) const {
    if (tutorial.tutorialConditionId.empty()) return true;
    const auto condition = conditions->GetConditionById(tutorial.tutorialConditionId);
    if (!condition)
        Log::Error("No TutorialCondition could be found for tutorialConditionId {}", tutorial.tutorialConditionId);
    return condition && condition->CanRun();
}

// ---- The way through it

void Tutorials::TryToRunTutorialDefinition(std::shared_ptr<TutorialDefinition> tutorial) {
    if (!CanRunTutorialDefinition(*tutorial)) return;
    if (const auto model = models->GetModelById(tutorial->tutorialModelId))
        model->OnTutorialWillStart(viewEventHandlers, *dataProviders);
    running = tutorial;
    fiber->Start(Run(tutorial));
    if (tutorial->persistBehaviour == TutorialPersistBehaviour::OnStart)
        persistence->AddCompletedTutorial(tutorial->persistId);
}

Routine Tutorials::Run(std::shared_ptr<TutorialDefinition> tutorial) {
    const TutorialEvent event{tutorial->Name(), tutorial->Path(), tutorial->tutorialConditionId};
    const auto listener = viewEventHandlers.Get(tutorial->tutorialEventsId);
    const Handle<UIView> view = UIViewManager::Instance().GetTopLayerView();
    analytics->LogEvent(TutorialStartedAnalyticsEvent{event});
    if (listener) listener->OnTutorialStarted(view.Get());
    for (const ViewTutorials::TutorialStep& step : tutorial->steps) {
        analytics->LogEvent(TutorialStepAnalyticsEvent{step.stepName, step.viewName, "Started"});
        co_yield steps.Run(step);
        analytics->LogEvent(TutorialStepAnalyticsEvent{step.stepName, step.viewName, "Ended"});
    }
    steps.End();
    if (tutorial->persistBehaviour == TutorialPersistBehaviour::OnFinish)
        persistence->AddCompletedTutorial(tutorial->persistId);
    running = nullptr;
    analytics->LogEvent(TutorialEndedAnalyticsEvent{event});
    if (listener) listener->OnTutorialEnded(view.Get());
}

// ---- The system

ViewTutorialsSystem ViewTutorialsSystemBuilder::Build() {
    auto& [viewManager, userSettings, analytics] = needed;
    const auto models = std::make_shared<TutorialModelRegistry>();
    models->AddModel(std::make_shared<DefaultTutorialModel>());
    const auto conditions = std::make_shared<TutorialConditionRegistry>();
    conditions->AddCondition(std::make_shared<TutorialDisableCondition>());
    const auto database = std::make_shared<TutorialDatabase>();
    const auto persistence = std::make_shared<TutorialPersistence>(userSettings, database, models);
    return {conditions, models,
            std::make_shared<Tutorials>(*viewManager, database, persistence, conditions, models, analytics),
            persistence};
}
template BuilderInfo BuilderOf<ViewTutorialsSystemBuilder>();
