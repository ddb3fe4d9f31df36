#include "presentation/ButtonArea.h"

#include <algorithm>

#include "base/Text.h"
#include "presentation/ButtonAreaSystemBuilder.h"
#include "runtime/FiberAnimation.h"

void ButtonAreaButton::Describe(Description<ButtonAreaButton>& type) {
    type.Extends<Component>().Message("ButtonClicked", &ButtonAreaButton::ButtonClicked);
}
void ButtonAreaExternallyConfiguredPriority::Describe(Description<ButtonAreaExternallyConfiguredPriority>& type) {
    type.Extends<Component>().Field("id", &ButtonAreaExternallyConfiguredPriority::id);
}

// ---- The place

void ButtonArea::Describe(Description<ButtonArea>& type) {
    type.Extends<UIInstantiator>()
        .Field("Category", &ButtonArea::Category)
        .Field("fitButtonSizeToArea", &ButtonArea::fitButtonSizeToArea)
        .Field("stayAtPosition", &ButtonArea::stayAtPosition);
}

bool ButtonArea::Accepts(const ButtonAreaButton& button, ButtonAreaCategory category) const {
    return prefab ? prefab == &button.Owner() : Category == category;
}

void ButtonArea::Host(ButtonAreaButton& button) {
    SceneObject& object = button.Owner();
    object.SetParent(&Owner());
    if (!stayAtPosition) object.SetLocalPosition(vec3(0));
    object.SetLocalScale(1);
    object.SetLayerOfTree(Owner().Layer());
    if (fitButtonSizeToArea) FitButtonSizeToArea(button);
}

void ButtonArea::FitButtonSizeToArea(ButtonAreaButton& button) {
    auto *own = Get<UIElement>(), *its = button.Get<UIElement>();
    if (!own || !its) return;
    its->autoSizing = UIAutoSizing::AllCorners;
    if (own->SizeIsValid())
        its->SetSizeAndDoLayout(own->Size());
    else
        own->SetSize(its->Size());
}

// ---- Who has registered what, and where it is

namespace {

class RegisteredButton {
public:
    RegisteredButton(IButtonAreaModel& model, ButtonAreaCategory category, ButtonAreaButton& prefab,
                     IButtonAreaModel::Callbacks callbacks)
        : model(model), category(category), prefab(&prefab), callbacks(std::move(callbacks)) {}

    ButtonAreaCategory Category() const { return category; }
    bool IsMadeFrom(const ButtonAreaButton& button) const { return prefab == &button; }
    std::string Id() const {
        const auto* priority = prefab ? prefab->Get<ButtonAreaExternallyConfiguredPriority>() : nullptr;
        return priority ? priority->id : std::string();
    }

    void PushArea(ButtonArea& area) {
        if (!prefab || !area.Accepts(*prefab, category)) return;
        areas.emplace_back(&area);
        if (!instance) Create();
        model.ButtonChangedArea.Raise(*instance, area);
    }

    void PopArea(ButtonArea& area) {
        if (std::erase(areas, Handle<ButtonArea>(&area)) == 0 || !instance) return;
        if (!areas.empty())
            model.ButtonChangedArea.Raise(*instance, *areas.back());
        else
            Destroy();
    }

private:
    void Create() {
        instance = SceneObject::Clone(prefab->Owner()).Get<ButtonAreaButton>();
        clicked = instance->Clicked.Subscribe([this] {
            if (callbacks.clicked) callbacks.clicked();
        });
        if (callbacks.created) callbacks.created(*instance);
        model.ButtonCreated.Raise(*instance);
    }
    void Destroy() {
        model.ButtonDestroyed.Raise(*instance);
        if (callbacks.destroyed) callbacks.destroyed(*instance);
        instance->Owner().Destroy();
        instance = nullptr;
    }

    IButtonAreaModel& model;
    ButtonAreaCategory category;
    Handle<ButtonAreaButton> prefab, instance;
    IButtonAreaModel::Callbacks callbacks;
    std::vector<Handle<ButtonArea>> areas;  // the button is in the last one of these
    Subscription clicked;
};

class ButtonAreaModel final : public IButtonAreaModel {
public:
    explicit ButtonAreaModel(std::shared_ptr<IConfigurationManager> configuration) : config(configuration) {
        updated = configuration->configurationUpdated.Subscribe([this] { PrioritizeInAllCategories(); });
    }

    void RegisterButton(ButtonAreaCategory category, ButtonAreaButton& prefab, Callbacks callbacks) override {
        const auto button = std::make_shared<RegisteredButton>(*this, category, prefab, std::move(callbacks));
        buttons.push_back(button);
        for (const PushedArea& pushed : std::vector(pushedAreas)) button->PushArea(*pushed.area);
        PrioritizeRegisteredButtonsInCategory(category);
    }
    void UnregisterButton(const ButtonAreaButton& prefab) override {
        const auto found = std::ranges::find_if(buttons, [&](const auto& one) { return one->IsMadeFrom(prefab); });
        if (found != buttons.end()) Unregister(*found);
    }
    void UnregisterButtons(ButtonAreaCategory category) override {
        auto leaving = buttons;
        std::erase_if(leaving, [&](const auto& button) { return button->Category() != category; });
        for (auto button = leaving.rbegin(); button != leaving.rend(); ++button) Unregister(*button);
    }

    // Orders the buttons of a category as the configuration says. Those that it doesn't name come last.
    void PrioritizeRegisteredButtonsInCategory(ButtonAreaCategory category) override {
        const auto current = config.Get();
        const auto wanted = std::ranges::find_if(current->ButtonPrioritiesPerAreaCategory, [&](const auto& priority) {
            return Text::EqualsIgnoringCase(priority.Category, category.Text());
        });
        const std::vector<std::string> order =
            wanted == current->ButtonPrioritiesPerAreaCategory.end() ? std::vector<std::string>() : wanted->Buttons;
        std::ranges::stable_sort(buttons, {}, [&](const auto& button) {
            if (button->Category() != category) return -1;
            const std::string id = button->Id();
            return static_cast<int>((id.empty() ? order.end() : std::ranges::find(order, id)) - order.begin());
        });
    }

    void PushArea(ButtonArea& area) override {
        for (const auto& button : std::vector(buttons)) button->PushArea(area);
        pushedAreas.push_back({&area, std::make_shared<Subscription>(
                                          area.destroyed.Subscribe([this, gone = &area] { PopArea(*gone); }))});
    }
    void PopArea(ButtonArea& area) override {
        for (const auto& button : std::vector(buttons)) button->PopArea(area);
        std::erase_if(pushedAreas, [&](const PushedArea& pushed) { return pushed.area == &area; });
    }

private:
    struct PushedArea {
        Handle<ButtonArea> area;
        std::shared_ptr<Subscription> destroyed;
    };

    void Unregister(std::shared_ptr<RegisteredButton> button) {
        std::erase(buttons, button);
        const std::vector<PushedArea> areas = pushedAreas;
        for (auto pushed = areas.rbegin(); pushed != areas.rend(); ++pushed) button->PopArea(*pushed->area);
    }
    void PrioritizeInAllCategories() {
        std::vector<ButtonAreaCategory> categories;
        for (const auto& button : buttons) {
            const ButtonAreaCategory category = button->Category();
            if (category != ButtonAreaCategory::None && std::ranges::find(categories, category) == categories.end())
                categories.push_back(category);
        }
        for (const ButtonAreaCategory& category : categories) PrioritizeRegisteredButtonsInCategory(category);
    }

    ConfigGetter<ButtonAreaCategoryConfig> config;
    std::vector<std::shared_ptr<RegisteredButton>> buttons;  // in the order in which they take their places
    std::vector<PushedArea> pushedAreas;
    Subscription updated;
};

// Tells the model which areas are on the screen, and puts the buttons into them.
class ButtonAreaController final : public IButtonAreaController {
public:
    ButtonAreaController(std::shared_ptr<IButtonAreaModel> model, IUIController& views) {
        subscriptions.push_back(views.ViewCreated.Subscribe([model](UIView& view) {
            for (ButtonArea* area : view.Owner().GetAllInTree<ButtonArea>()) model->PushArea(*area);
        }));
        subscriptions.push_back(views.ViewDestroyed.Subscribe([model](UIView& view) {
            for (ButtonArea* area : view.Owner().GetAllInTree<ButtonArea>(true)) model->PopArea(*area);
        }));
        subscriptions.push_back(
            model->ButtonCreated.Subscribe([this](ButtonAreaButton& button) { buttons.emplace_back(&button); }));
        subscriptions.push_back(model->ButtonDestroyed.Subscribe(
            [this](ButtonAreaButton& button) { std::erase(buttons, Handle<ButtonAreaButton>(&button)); }));
        subscriptions.push_back(
            model->ButtonChangedArea.Subscribe([](ButtonAreaButton& button, ButtonArea& area) { area.Host(button); }));
    }

protected:
    const std::vector<Handle<ButtonAreaButton>>& Buttons() const override { return buttons; }

private:
    std::vector<Handle<ButtonAreaButton>> buttons;
    std::vector<Subscription> subscriptions;
};

}  // namespace

ButtonAreaSystem ButtonAreaSystemBuilder::Build() {
    auto& [views, configuration] = needed;
    const auto model = std::make_shared<ButtonAreaModel>(configuration);
    return {model, std::make_shared<ButtonAreaController>(model, *views)};
}

// ---- Sliding away

void ButtonAreaAnimator::Describe(Description<ButtonAreaAnimator>& type) {
    type.Extends<UIViewAnimator>()
        .Field("InvisiblePosition", &ButtonAreaAnimator::InvisiblePosition)
        .Field("SetPositionOnAwake", &ButtonAreaAnimator::SetPositionOnAwake);
}

void ButtonAreaAnimator::Created() {
    if (SetPositionOnAwake) GetPlaces();
}

const ButtonAreaAnimator::Places& ButtonAreaAnimator::GetPlaces() {
    if (!places) places = {Owner().Position(), InvisiblePosition->Position()};
    return *places;
}

Routine ButtonAreaAnimator::AnimateIn() {
    const auto& [start, invisible] = GetPlaces();
    return FiberAnimation::MoveTransform(&Owner(), invisible, start, Curve::Linear(0, 0, 1, 1), 0.15f);
}
Routine ButtonAreaAnimator::AnimateOut() {
    const auto& [start, invisible] = GetPlaces();
    return FiberAnimation::MoveTransform(&Owner(), start, invisible, Curve::Linear(0, 0, 1, 1), 0.15f);
}
