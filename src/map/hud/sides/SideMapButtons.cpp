#include "map/SideMapButtons.h"

#include <cmath>
#include <numbers>

#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "map/SideMapButtonsSystemBuilder.h"
#include "map/hud/sides/SideButtonsArea.h"
#include "platform/MapNews.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

// ---- The button

void SideMapButton::Describe(Description<SideMapButton>& type) {
    type.Extends<Component>().Field("side", &SideMapButton::side).Field("order", &SideMapButton::order);
}

void SideMapButton::Started() {
    UIButton& button = *Owner().GetAllInTree<UIButton>().at(0);
    // Its whole place is touched, with what hangs below the button, such as the time that is left.
    if (auto* element = button.Get<UIElement>()) {
        element->touchMargin = glm::max(element->touchMargin, GetElementSize(Owner()) - element->Size());
        element->touchOffset = {0, -element->LocalPosition().y};
        element->SizeChanged();
    }
    clicked = button.clicked.Subscribe([this](UIButton&) {
        const auto news = ManagerRepository::Find<MapNews>();
        toldNews = news && news->Has(Owner().Name());
        if (toldNews) news->WereSeen(Owner().Name());
        ShowNews();
        Clicked.Raise();
    });
    Setup();
    fiber->Start(Looper());
}

void SideMapButton::ShowNews() {
    const auto news = ManagerRepository::Find<MapNews>();
    const bool hasNews = news && news->Has(Owner().Name());
    const bool hasDot = hasNews || WantsAttention();
    SceneObject& face = Owner().GetAllInTree<UIButton>(true).at(0)->Owner();
    if (hasDot && !dot) {
        const SceneObject* original = Resources::LoadTemplate("Map/NewsDot");
        if (!original) return;
        dot = &SceneObject::Clone(*original);
        dot->SetParent(&face);
        dot->SetLayerOfTree(face.Layer());
    }
    if (dot) {
        // At the corner towards the map: at the other one the edge of the window would cut it off.
        const vec2 corner = GetElementSize(face) / 2.0f - 8.0f;
        dot->SetLocalPosition(vec3(Owner().LocalPosition().x > 0 ? -corner.x : corner.x, corner.y, -3));
        dot->SetActive(hasDot);
    }
    const UIView* top = UIViewManager::Exists() ? UIViewManager::Instance().GetTopLayerView() : nullptr;
    if (hasNews && Owner().IsActive() && top && Owner().IsBelow(top->Owner()) && news->PointOut(Owner().Name()))
        hopping->Start(Hop(&face));
}

Routine SideMapButton::Hop(Handle<SceneObject> face) {
    constexpr float height = 40, seconds = 0.8f;
    const auto rise = [face, place = face->LocalPosition()](float way) {  // the face hops up and bounces once
        const float up = std::abs(std::sin(2 * std::numbers::pi_v<float> * way)) * (1 - way);
        face->SetLocalPosition(place + vec3(0, height * up, 0));
    };
    return FiberHelper::RunWhile(FiberAnimation::Animate(seconds, rise), [face] { return bool(face); });
}

Routine SideMapButton::Looper() {
    while (true) {
        UpdateOncePerSecond();
        ShowNews();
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

// Fills each area that appears with the buttons of all registered providers.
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
            } catch (const std::exception& error) {  // the buttons of other features still come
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
template BuilderInfo BuilderOf<SideMapButtonsSystemBuilder>();
