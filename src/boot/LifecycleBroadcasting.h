#pragma once

#include "base/Event.h"
#include "engine/scene/SceneObject.h"

// Connects components that stand in templates with the modules that drive them, without either knowing the other: the
// component derives from LifecycleBroadcaster, the module makes a ComponentLifecycleHandler for its class.
namespace LifecycleBroadcasting {

inline Event<SceneObject&> sceneObjectCreated, sceneObjectStarted, sceneObjectWillBeDestroyed, sceneObjectEnabled,
    sceneObjectDisabled;

}  // namespace LifecycleBroadcasting

// A subclass that overrides a moment calls the one here too.
class LifecycleBroadcaster : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void Created() override { LifecycleBroadcasting::sceneObjectCreated.Raise(Owner()); }
    void Started() override { LifecycleBroadcasting::sceneObjectStarted.Raise(Owner()); }
    void Destroyed() override { LifecycleBroadcasting::sceneObjectWillBeDestroyed.Raise(Owner()); }
    void Enabled() override { LifecycleBroadcasting::sceneObjectEnabled.Raise(Owner()); }
    void Disabled() override { LifecycleBroadcasting::sceneObjectDisabled.Raise(Owner()); }
};

enum class InitializationTiming : int { Created = 0, Started = 1, EnableDisable = 2 };

// Sets up every component of type T on the objects that are announced, and tears it down. It listens as long as it
// lives.
template <class T>
class ComponentLifecycleHandler {
public:
    explicit ComponentLifecycleHandler(InitializationTiming timing) {
        using namespace LifecycleBroadcasting;
        auto& begin = timing == InitializationTiming::Created   ? sceneObjectCreated
                      : timing == InitializationTiming::Started ? sceneObjectStarted
                                                                : sceneObjectEnabled;
        auto& end = timing == InitializationTiming::EnableDisable ? sceneObjectDisabled : sceneObjectWillBeDestroyed;
        beginning = begin.Subscribe([this](SceneObject& object) {
            for (T* component : object.GetAll<T>()) InitializeComponent(*component);
        });
        ending = end.Subscribe([this](SceneObject& object) {
            for (T* component : object.GetAll<T>()) TeardownComponent(*component);
        });
    }
    virtual ~ComponentLifecycleHandler() = default;

protected:
    virtual void InitializeComponent(T& component) = 0;
    virtual void TeardownComponent(T&) {}

private:
    Subscription beginning, ending;
};
