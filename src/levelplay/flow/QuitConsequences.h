// What giving up a level costs: a life, points of a season. Whoever takes something away registers a plug-in, and the
// views in which players decide to leave show the first that applies, before the last word is said.
#pragma once

#include <memory>
#include <vector>

#include "runtime/Routine.h"
#include "ui/UIView.h"

// Says what would be lost. Its object has an element, which is fitted into the view.
class QuitConsequencesDisplay : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    virtual Routine Show() { return {}; }
    virtual Routine Hide(bool /*willKeepPlaying*/) { return {}; }
};

class IQuitConsequencesPlugin {
public:
    virtual ~IQuitConsequencesPlugin() = default;
    virtual bool WillShowConsequence() const = 0;
    virtual QuitConsequencesDisplay& CreateConsequencesDisplay() = 0;
};

// A view that has a place in which consequences are shown.
class ViewWithConsequences : public UIView {
public:
    static void Describe(Description<ViewWithConsequences>& type);

    Handle<UIElement> consequencesContainer;
    std::vector<Handle<SceneObject>> hiddenByConsequences;  // what makes room for them
};

class IQuitConsequencesController {
public:
    virtual ~IQuitConsequencesController() = default;
    // The first plug-in that applies is shown. One that is registered as the gravest comes before all others, whenever
    // it is registered.
    virtual void RegisterPlugin(std::shared_ptr<IQuitConsequencesPlugin> plugin) = 0;
    virtual void RegisterGravest(std::shared_ptr<IQuitConsequencesPlugin> plugin) = 0;
    virtual bool WillAnyShow() const = 0;
    // Show is called before the player's last word, and Close after it.
    virtual Routine Show(Handle<ViewWithConsequences> view) = 0;
    virtual Routine Close(Handle<ViewWithConsequences> view, bool willKeepPlaying) = 0;
};

class QuitConsequencesController final : public IQuitConsequencesController {
public:
    void RegisterPlugin(std::shared_ptr<IQuitConsequencesPlugin> plugin) override {
        plugins.push_back(std::move(plugin));
    }
    void RegisterGravest(std::shared_ptr<IQuitConsequencesPlugin> plugin) override {
        plugins.insert(plugins.begin(), std::move(plugin));
    }
    bool WillAnyShow() const override { return FindPlugin(); }
    Routine Show(Handle<ViewWithConsequences> view) override;
    Routine Close(Handle<ViewWithConsequences> view, bool willKeepPlaying) override;

private:
    IQuitConsequencesPlugin* FindPlugin() const;

    std::vector<std::shared_ptr<IQuitConsequencesPlugin>> plugins;
    Handle<QuitConsequencesDisplay> shownDisplay;
};
