// Guided tours over the screens of the game, written as data: a TutorialDefinition lists steps, each of which waits for
// its view, darkens it but for what matters, and goes on when the player has done or read it. They begin by themselves
// when a view comes or goes; modules add the conditions under which theirs may. What a step shows is a template, made
// of the components in TutorialElements.h.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "cloud/sync/UserSettings.h"
#include "engine/assets/Asset.h"
#include "ui/UIView.h"

// ---- What authors write

namespace ViewTutorials {  // the lessons of levels have steps too

struct TutorialStep {
    std::string stepName;
    std::string viewName;                 // a part of the name of the view that it belongs to
    std::string tutorialStepContentName;  // the path of its template

    static void Describe(auto& type) {
        type.Field("stepName", &TutorialStep::stepName).Field("viewName", &TutorialStep::viewName);
        type.Field("tutorialStepContentName", &TutorialStep::tutorialStepContentName);
    }
};

}  // namespace ViewTutorials

// When the game remembers that the player knows a tour. Without that the tour comes again and again.
enum class TutorialPersistBehaviour : int { Never = 0, OnStart = 1, OnFinish = 2 };

class TutorialDefinition : public Asset {
public:
    static void Describe(Description<TutorialDefinition>& type);

    std::vector<ViewTutorials::TutorialStep> steps;
    std::string persistId;  // the name under which the tour is remembered; several tours can share one
    TutorialPersistBehaviour persistBehaviour = TutorialPersistBehaviour::Never;
    // Names of objects that code registers. All may be empty except the model, without which the tour isn't remembered.
    std::string tutorialConditionId, tutorialEventsId, tutorialModelId = "DefaultTutorialModel";
};

// All tours, in the order in which they may begin.
class TutorialsDatabase : public Asset {
public:
    static constexpr std::string_view resourcePath = "TutorialsDatabase";
    static void Describe(Description<TutorialsDatabase>& type);
    std::vector<std::shared_ptr<TutorialDefinition>> tutorialDefinitions;
};

class ITutorialDatabase {
public:
    virtual ~ITutorialDatabase() = default;
    virtual const std::vector<std::shared_ptr<TutorialDefinition>>& RegisteredTutorials() const = 0;
};
// The tours in the game's own resources. There are none if that asset is missing.
class TutorialDatabase final : public ITutorialDatabase {
public:
    TutorialDatabase();
    explicit TutorialDatabase(std::shared_ptr<TutorialsDatabase> database) : database(std::move(database)) {}
    const std::vector<std::shared_ptr<TutorialDefinition>>& RegisteredTutorials() const override;

private:
    std::shared_ptr<TutorialsDatabase> database;
};

// ---- What modules add

// Everything that tours ask for by name.
class ITutorialIdentified {
public:
    virtual ~ITutorialIdentified() = default;
    virtual std::string_view Identifier() const = 0;  // always the same for a class
};

class ITutorialCondition : public ITutorialIdentified {
public:
    virtual bool CanRun() const = 0;  // asked while the tour's first view is on top
};

// Hears of a tour, with the view on which it began.
class ITutorialViewEventHandler : public ITutorialIdentified {
public:
    virtual void OnTutorialStarted(UIView* view) = 0;
    virtual void OnTutorialEnded(UIView* view) = 0;  // `view` is null when it has been destroyed
};

// Fills a part of a step before it is shown.
class ITutorialDataProviderElement;
class ITutorialDataProvider : public ITutorialIdentified {
public:
    virtual void InitializeElement(ITutorialDataProviderElement& element) = 0;
};

// Remembers whether one tour is known.
class ITutorialPersistLogic {
public:
    virtual ~ITutorialPersistLogic() = default;
    virtual bool HasCompletedTutorial() const = 0;
    virtual void AddCompletedTutorial() = 0;
    virtual void RemoveCompletedTutorial() = 0;
};

struct TutorialPersistableState {
    std::vector<std::string> completedTutorials;

    bool AddCompletedTutorial(const std::string& persistId);  // false when the tour was known already
    bool HasCompletedTutorial(const std::string& persistId) const;
    void RemoveCompletedTutorial(const std::string& persistId);

    void MergeFromOther(const TutorialPersistableState& newest, const TutorialPersistableState*);
    static void Describe(auto& type) {
        type.With(PrivateSettings<TutorialPersistableState>("menuTutorial"))
            .Json("completedTutorials", &TutorialPersistableState::completedTutorials);
    }
};

// Objects by their names. Another object of the same name is an error; the same one may come again.
template <class T>
class TutorialIdRegistry {
public:
    explicit TutorialIdRegistry(std::string_view name) : name(name) {}
    void Add(std::shared_ptr<T> added) {
        const std::string id(added->Identifier());
        for (const auto& present : all) {
            if (present == added) return;
            if (present->Identifier() == id) Fail("{} already added to {}", id, name);
        }
        all.push_back(std::move(added));
    }
    // The object with this name, or null.
    std::shared_ptr<T> Get(std::string_view id) const {
        for (const auto& present : all) {
            if (present->Identifier() == id) return present;
        }
        return nullptr;
    }

private:
    std::string_view name;
    std::vector<std::shared_ptr<T>> all;
};

class ITutorialConditionRegistry {
public:
    virtual ~ITutorialConditionRegistry() = default;
    virtual void AddCondition(std::shared_ptr<ITutorialCondition> condition) = 0;
    virtual std::shared_ptr<ITutorialCondition> GetConditionById(std::string_view id) const = 0;
};

// Decides how a tour is remembered, and brings what only this tour needs.
class ITutorialModel : public ITutorialIdentified {
public:
    virtual std::shared_ptr<ITutorialPersistLogic> CreatePersistLogic(
        UserSettingsGetter<TutorialPersistableState> persistableState, std::string persistId) const = 0;
    virtual void OnTutorialWillStart(TutorialIdRegistry<ITutorialViewEventHandler>&,
                                     TutorialIdRegistry<ITutorialDataProvider>&) {}
};
class ITutorialModelRegistry {
public:
    virtual ~ITutorialModelRegistry() = default;
    virtual void AddModel(std::shared_ptr<ITutorialModel> model) = 0;
    virtual std::shared_ptr<ITutorialModel> GetModelById(std::string_view id) const = 0;
};

// ---- What modules ask

class ITutorials {
public:
    virtual ~ITutorials() = default;
    // The tour that is running, or null. There is one at a time.
    virtual std::shared_ptr<TutorialDefinition> RunningTutorial() const = 0;
    virtual bool CanRunTutorialDefinition(const TutorialDefinition& definition) const = 0;
    virtual void TryToRunTutorialDefinition(std::shared_ptr<TutorialDefinition> definition) = 0;
};

class ITutorialPersistence {
public:
    virtual ~ITutorialPersistence() = default;
    virtual bool HasCompletedTutorial(const std::string& persistId) const = 0;
    virtual void AddCompletedTutorial(const std::string& persistId) = 0;
    virtual void RemoveCompletedTutorial(const std::string& persistId) = 0;
};

// A view that needs time before a tour may look at it. It raises the event when it is ready.
class ITutorialViewReady {
public:
    virtual ~ITutorialViewReady() = default;
    Event<> OnViewReady;
};
