#include "map/EventMapButton.h"

#include "engine/assets/Resources.h"

void EventMapButton::Describe(Description<EventMapButton>& type) {
    type.Extends<SideMapButton>().Field("timeLeft", &EventMapButton::timeLeft).Field("time", &EventMapButton::time);
}

void EventMapButton::SetTimeLeft(const std::string& text) {
    timeLeft->SetText(text);
    time->SetActive(!text.empty());
}

namespace {

class Controller final : public ISideMapButtonController {
public:
    Controller(EventMapButtonSetup given, SceneObject& object)
        : setup(std::move(given)), button(&object.Need<EventMapButton>()) {
        button->wantsAttention = setup.wantsAttention;
        clicked = button->Clicked.Subscribe([this] {
            if (fiber->IsTerminated() && setup.timeLeft())  // the event may have ended since the button was last asked
                fiber->Start((button->ToldNews() && setup.tellNews ? setup.tellNews : setup.open)());
        });
    }
    bool VisibilityChecker(const std::any&) override {
        const auto timeLeft = setup.timeLeft();
        if (timeLeft) button->SetTimeLeft(*timeLeft);
        return timeLeft.has_value();
    }
    SideMapButton& GetSideMapButtonInstance() override { return *button; }

private:
    EventMapButtonSetup setup;
    Handle<EventMapButton> button;
    Subscription clicked;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

class Provider final : public ISideMapButtonControllerProvider {
public:
    explicit Provider(EventMapButtonSetup setup) : setup(std::move(setup)) {}
    std::vector<std::shared_ptr<ISideMapButtonController>> CreateButtonControllers() override {
        const SceneObject* original = Resources::LoadTemplate(setup.path);
        if (!original) return {};
        return {std::make_shared<Controller>(setup, SceneObject::Clone(*original))};
    }

private:
    EventMapButtonSetup setup;
};

}  // namespace

std::shared_ptr<ISideMapButtonControllerProvider> MakeEventMapButton(EventMapButtonSetup setup) {
    return std::make_shared<Provider>(std::move(setup));
}
