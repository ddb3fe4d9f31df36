// Buttons that features bring along, and the places that views keep for them. Neither knows the other: a feature
// registers the template of its button under a category, and a view has a ButtonArea of that category. As long as such
// an area is on the screen there is one copy of the button, in the area that came last.
//
//   buttonAreas->RegisterButton(ButtonAreaCategory::Features, *chestButton, {.clicked = [] { … }});
//   <Object name="Chest"><UIElement mSize="90 90"/><ButtonArea Category="Features"/></Object>
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/Name.h"
#include "platform/ConfigProvider.h"
#include "runtime/Routine.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"
#include "ui/ViewStackAnimation.h"

struct ButtonAreaCategory : Name {
    using Name::Name;
    static const ButtonAreaCategory None, Lives, Coins, Stars, MainLevel, Tasks, Features, MapLeft, Settings;
    bool operator==(const ButtonAreaCategory&) const = default;
};
inline const ButtonAreaCategory ButtonAreaCategory::None{""};
inline const ButtonAreaCategory ButtonAreaCategory::Lives{"Lives"};
inline const ButtonAreaCategory ButtonAreaCategory::Coins{"Coins"};
inline const ButtonAreaCategory ButtonAreaCategory::Stars{"Stars"};
inline const ButtonAreaCategory ButtonAreaCategory::MainLevel{"MainLevel"};
inline const ButtonAreaCategory ButtonAreaCategory::Tasks{"Tasks"};
inline const ButtonAreaCategory ButtonAreaCategory::Features{"Features"};
inline const ButtonAreaCategory ButtonAreaCategory::MapLeft{"MapLeft"};
inline const ButtonAreaCategory ButtonAreaCategory::Settings{"Settings"};

// Stands on the template of such a button, whose UIButton sends ButtonClicked here.
class ButtonAreaButton final : public Component {
public:
    static void Describe(Description<ButtonAreaButton>& type);
    Event<> Clicked;

private:
    void ButtonClicked() { Clicked.Raise(); }
};

// Stands beside the button, with the name by which the configuration orders it among others.
class ButtonAreaExternallyConfiguredPriority final : public Component {
public:
    static void Describe(Description<ButtonAreaExternallyConfiguredPriority>& type);
    std::string id;
};

// A place for a button. If it names a template, it is only for the button with this template, whatever its category.
class ButtonArea final : public UIInstantiator {
public:
    static void Describe(Description<ButtonArea>& type);

    bool Accepts(const ButtonAreaButton& prefab, ButtonAreaCategory category) const;
    void Host(ButtonAreaButton& button);
    void CreateInstance() override {}  // buttons come from those who registered them

    Event<> destroyed;
    ButtonAreaCategory Category = ButtonAreaCategory::None;
    bool fitButtonSizeToArea = false, stayAtPosition = false;

protected:
    void Destroyed() override { destroyed.Raise(); }

private:
    void FitButtonSizeToArea(ButtonAreaButton& button);
};

// Which buttons come first, for each category.
struct ButtonAreaCategoryConfig {
    struct ButtonPriorityPerAreaCategory {
        std::string Category;
        std::vector<std::string> Buttons;
        static void Describe(auto& type) {
            type.Json("category", &ButtonPriorityPerAreaCategory::Category)
                .Json("buttons", &ButtonPriorityPerAreaCategory::Buttons);
        }
    };
    std::vector<ButtonPriorityPerAreaCategory> ButtonPrioritiesPerAreaCategory;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"ButtonAreaCategoryConfig"})
            .Json("buttonsPerAreaCategory", &ButtonAreaCategoryConfig::ButtonPrioritiesPerAreaCategory);
    }
};

class IButtonAreaModel {
public:
    // All of these may be empty. The first two get the button that was put on the screen.
    struct Callbacks {
        std::function<void(ButtonAreaButton&)> created, destroyed;
        std::function<void()> clicked;
    };

    virtual ~IButtonAreaModel() = default;
    virtual void RegisterButton(ButtonAreaCategory category, ButtonAreaButton& prefab, Callbacks callbacks = {}) = 0;
    virtual void UnregisterButton(const ButtonAreaButton& prefab) = 0;
    virtual void UnregisterButtons(ButtonAreaCategory category) = 0;
    // Orders the buttons as the configuration says. Areas that exist already keep theirs.
    virtual void PrioritizeRegisteredButtonsInCategory(ButtonAreaCategory category) = 0;

    virtual void PushArea(ButtonArea& area) = 0;
    virtual void PopArea(ButtonArea& area) = 0;

    Event<ButtonAreaButton&> ButtonCreated, ButtonDestroyed;
    Event<ButtonAreaButton&, ButtonArea&> ButtonChangedArea;
};

// Finds the buttons that are on the screen now.
class IButtonAreaController {
public:
    virtual ~IButtonAreaController() = default;

    // The first component of this kind that fits, null when there is none.
    template <class T>
    T* GetButton(const std::function<bool(T&)>& fits) const {
        for (const Handle<ButtonAreaButton>& button : Buttons()) {
            T* found = button ? button->Owner().template GetInTree<T>(true) : nullptr;
            if (found && fits(*found)) return found;
        }
        return nullptr;
    }

protected:
    virtual const std::vector<Handle<ButtonAreaButton>>& Buttons() const = 0;
};

// Slides its object to a marker while its view is covered or closed.
class ButtonAreaAnimator final : public UIViewAnimator, public IViewAnimateAtStackChange {
public:
    static void Describe(Description<ButtonAreaAnimator>& type);
    Routine AnimateIn() override;
    Routine AnimateOut() override;
    bool SupportsMultiplePerView() const override { return true; }
    bool PlaysWhileSwitchedOff() const override { return false; }

    Handle<SceneObject> InvisiblePosition;
    bool SetPositionOnAwake = false;

protected:
    void Created() override;

private:
    struct Places {
        vec3 start, invisible;
    };
    const Places& GetPlaces();  // as they were at first

    std::optional<Places> places;
};
