#include "map/SideMapButtons.h"

#include "base/Log.h"
#include "map/SideButtonsArea.h"
#include "runtime/FiberHelper.h"
#include "ui/UIButton.h"

// ---- The button

void SideMapButton::Describe(Description<SideMapButton>& type) {
    type.Extends<Component>().Field("side", &SideMapButton::side);
}

void SideMapButton::Started() {
    clicked = Owner().GetAllInTree<UIButton>().at(0)->clicked.Subscribe([this](UIButton&) { Clicked.Raise(); });
    Setup();
    fiber->Start(Looper());
}

void SideMapButton::Destroyed() {
    Destroy();
    fiber->Forget();
}

Routine SideMapButton::Looper() {
    while (true) {
        UpdateOncePerSecond();
        co_yield FiberHelper::Wait(1);
    }
}

// ---- The buttons of all features

namespace {

class ProviderRegistry final : public ISideMapButtonControllerProviderRegistry {
public:
    const std::vector<std::shared_ptr<ISideMapButtonControllerProvider>>& Providers() const override {
        return providers;
    }
    void Register(std::shared_ptr<ISideMapButtonControllerProvider> provider) override {
        providers.push_back(std::move(provider));
    }

private:
    std::vector<std::shared_ptr<ISideMapButtonControllerProvider>> providers;
};

// Gives each area that begins the buttons of those who have registered.
class SideButtonsAreaLifecycleHandler final : public ISideButtonsAreaLifecycleHandler,
                                              private ComponentLifecycleHandler<SideButtonsArea> {
public:
    explicit SideButtonsAreaLifecycleHandler(std::shared_ptr<ISideMapButtonControllerProviderRegistry> registry)
        : ComponentLifecycleHandler(InitializationTiming::Started), registry(std::move(registry)) {}

private:
    void InitializeComponent(SideButtonsArea& area) override {
        for (const auto& provider : std::vector(registry->Providers())) {
            try {
                AddButtons(area, *provider);
            } catch (const std::exception& error) {  // those of the others come all the same
                Log::Error("a button beside the map has failed: {}", error.what());
            }
        }
    }
    void AddButtons(SideButtonsArea& area, ISideMapButtonControllerProvider& provider) {
        for (const auto& controller : provider.CreateButtonControllers()) {
            SideMapButton& button = controller->GetSideMapButtonInstance();
            area.InitButton(button.Owner(), button.Side(), GetElementSize(button.Owner()),
                            [controller](const std::any& data) { return controller->VisibilityChecker(data); });
            SideMapButtonControllerCreated.Raise(*controller);
        }
    }

    std::shared_ptr<ISideMapButtonControllerProviderRegistry> registry;
};

}  // namespace

SideMapButtonSystem SideMapButtonsSystemBuilder::Build() {
    const auto registry = std::make_shared<ProviderRegistry>();
    return {registry, std::make_shared<SideButtonsAreaLifecycleHandler>(registry)};
}
