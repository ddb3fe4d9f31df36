// The columns of buttons at both sides of the main map. Each feature brings its own: it registers a provider, and never
// sees the map.
#pragma once

#include <any>
#include <memory>
#include <vector>

#include "base/Event.h"
#include "runtime/Fiber.h"
#include "ui/UIElement.h"

class ISideMapButton {
public:
    virtual ~ISideMapButton() = default;
    Event<> Clicked;
};

// The base of all such buttons: somewhere below its object is the UIButton that is pressed.
class SideMapButton : public Component, public ISideMapButton {
public:
    enum class AreaSide : int { Left = -1, Right = 1 };
    static void Describe(Description<SideMapButton>& type);

    // Called once a second. The button is shown while this returns true.
    virtual bool VisibilityChecker(const std::any& /*data*/) { return true; }
    virtual AreaSide Side() const { return side; }
    int Order() const { return order; }
    virtual vec2 Size() const { return GetElementSize(Owner()); }
    virtual std::any Data() const { return {}; }  // is passed to VisibilityChecker
    // Whether something lies ready behind the button: it wears a dot then.
    virtual bool WantsAttention() const { return false; }

    // Whether the button had a mark when it was tapped, so that the player hasn't seen yet what it leads to.
    bool ToldNews() const { return toldNews; }

    virtual void OnButtonShown() {}
    virtual void OnButtonHidden() {}

protected:
    virtual void Setup() {}
    virtual void Destroy() {}
    virtual void UpdateOncePerSecond() {}  // from its start on, whether it is seen or not

    void Started() override;
    void Destroyed() override { Destroy(); }

private:
    Routine Looper();
    void ShowNews();
    static Routine Hop(Handle<SceneObject> face);

    AreaSide side = AreaSide::Left;
    int order = 0;            // in its column: those with smaller numbers stand higher
    Handle<SceneObject> dot;  // red, while it tells news or wants attention
    bool toldNews = false;
    Subscription clicked;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this), hopping = Fiber::Of(*this);
};

// What a feature knows of its button.
class ISideMapButtonController {
public:
    virtual ~ISideMapButtonController() = default;
    virtual bool VisibilityChecker(const std::any& data) = 0;
    virtual SideMapButton& GetSideMapButtonInstance() = 0;
};
class ISideMapButtonControllerProvider {
public:
    virtual ~ISideMapButtonControllerProvider() = default;
    virtual std::vector<std::shared_ptr<ISideMapButtonController>> CreateButtonControllers() = 0;  // for each new map
};

class ISideMapButtonControllerProviderRegistry {
public:
    virtual ~ISideMapButtonControllerProviderRegistry() = default;
    virtual const std::vector<std::shared_ptr<ISideMapButtonControllerProvider>>& Providers() const = 0;
    virtual void Register(std::shared_ptr<ISideMapButtonControllerProvider> provider) = 0;
};

class ISideButtonsAreaLifecycleHandler {
public:
    virtual ~ISideButtonsAreaLifecycleHandler() = default;
    Event<ISideMapButtonController&> SideMapButtonControllerCreated;  // raised when its button has been placed
};
