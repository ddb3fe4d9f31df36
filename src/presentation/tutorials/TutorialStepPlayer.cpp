#include "presentation/tutorials/TutorialStepPlayer.h"

#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/UICamera.h"
#include "ui/UIScrollablePanel.h"
#include "ui/UIViewLayer.h"
#include "ui/UIViewManager.h"

namespace {

// Lies over another view, and is always as large.
class TutorialStepView final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }
    vec2 CalculateViewSizeForScreen(vec2 screen) const override {
        return stepView ? stepView->CalculateViewSizeForScreen(screen) : UIView::CalculateViewSizeForScreen(screen);
    }
    Handle<UIView> stepView;
};

Routine FadeAway(std::shared_ptr<MaskOverlay> darkness) {
    darkness->Disable();
    co_yield FiberHelper::Wait(0.6f);
}

// Remembers what a step changes in its view, and changes it back at the end.
class StepScene {
public:
    StepScene(UIView& stepView, const SceneObject& content, std::shared_ptr<MaskOverlay> darkness) {
        UIViewManager& manager = UIViewManager::Instance();
        layer = manager.GetViewLayerWithView(stepView);
        for (UIButton* button : stepView.Owner().GetAllInTree<UIButton>(true)) {
            viewButtons.emplace_back(button, button->IsEnabled());
            button->SetEnabled(false);
        }
        // What the step shows could roll away behind the darkness.
        for (UIScrollablePanel* list : stepView.Owner().GetAllInTree<UIScrollablePanel>(true)) {
            list->DisableDragging();
            lists.emplace_back(list);
        }
        wasBlocking = std::exchange(layer->InputCamera().blockOtherCameras, true);

        stage.stepView = &stepView;
        stage.darkness = std::move(darkness);
        stage.darkness->SetDepthAboveView(stepView);

        SceneObject& object = SceneObject::Create("StepView", &manager.Owner());
        object.SetActive(false);
        object.Add<UIElement>().SetSize(stepView.OriginalSize());
        auto& overlay = object.Add<TutorialStepView>();
        overlay.stepView = &stepView;
        overlay.blockOtherViews = overlay.useDefaultViewAnimator = false;
        overlay.ignoreSafeArea = stepView.ignoreSafeArea;
        overlay.ignoreVerticalSafeArea = stepView.ignoreVerticalSafeArea;
        SceneObject& shown = SceneObject::Clone(content, &object);
        // In front of everything that the step lifts out of the view.
        shown.SetLocalPosition(shown.LocalPosition() - vec3(0, 0, 100));
        stage.overlay = &overlay;
        closed = manager.ShowViewInstance(overlay);
    }

    // Called when the step has been set up. Buttons that are as they were before it are left alone from now on. So if
    // the view switches one off, as for a gift that was taken, it stays off.
    void LeaveUnchangedButtons() {
        std::erase_if(viewButtons, [](const auto& entry) {
            const auto& [button, wasEnabled] = entry;
            return !button || button->IsEnabled() == wasEnabled;
        });
    }
    // Whether both views still exist and aren't closing.
    bool IsThere() const {
        return stage.stepView && stage.overlay && !stage.stepView->IsClosing() && !stage.overlay->IsClosing() &&
               layer && layer->View() == stage.stepView.Get();
    }
    void Close() const {
        if (stage.overlay) stage.overlay->Close(0);
    }
    // The back key leaves the view as usual. The tour ends with it, and goes on when the view comes back.
    void FollowBackKey() const {
        if (!UIViewManager::Instance().IsEscapeKeyDownAndAvailable(stage.overlay->Owner().Layer())) return;
        for (const auto& [button, wasEnabled] : viewButtons) {
            if (button && wasEnabled && button->clickOnEscapeKey && button->Owner().IsActive())
                return button->FireEvent();
        }
    }
    void GiveBack() const {
        Close();
        if (layer) layer->InputCamera().blockOtherCameras = wasBlocking;
        for (const auto& [button, wasEnabled] : viewButtons) {
            if (button) button->SetEnabled(wasEnabled);
        }
        for (const auto& list : lists) {
            if (list) list->EnableDragging();
        }
    }

    TutorialStage stage;
    std::optional<UIViewState> closed;

private:
    Handle<UIViewLayer> layer;
    std::vector<std::pair<Handle<UIButton>, bool>> viewButtons;  // each with whether it was enabled before
    std::vector<Handle<UIScrollablePanel>> lists;
    bool wasBlocking = false;
};

}  // namespace

bool TutorialStepPlayer::IsViewNameOnTop(const std::string& viewName) {
    const UIView* top = UIViewManager::Instance().GetTopLayerView();
    return top && top->Owner().Name().contains(viewName);
}

// Waits until the view is on top and rests. The player can't open another one while the views move.
Routine TutorialStepPlayer::WaitForStepViewToShowOnTop(std::string viewName) {
    while (!IsViewNameOnTop(viewName)) co_yield NextFrame{};
    UICamera::DisableInput();
    co_yield OnExit{[] { UICamera::EnableInput(); }};
    while (UIViewManager::Instance().AnyViewsAnimating()) co_yield NextFrame{};
}

Routine TutorialStepPlayer::Run(ViewTutorials::TutorialStep step) {
    EnumeratorResult<bool> isComplete;
    while (!isComplete) {
        if (!IsViewNameOnTop(step.viewName)) End();
        co_yield WaitForStepViewToShowOnTop(step.viewName);
        // The game itself may have shown another view meanwhile.
        if (IsViewNameOnTop(step.viewName))
            co_yield ShowOver(UIViewManager::Instance().GetTopLayerView(), step.tutorialStepContentName, isComplete);
    }
}

void TutorialStepPlayer::End() {
    if (darkness) FiberCtrl::Pool().Run(FadeAway(std::exchange(darkness, nullptr)));
}

Routine TutorialStepPlayer::ShowOver(Handle<UIView> stepView, std::string contentName,
                                     EnumeratorResult<bool> isComplete) {
    const SceneObject* content = Resources::LoadTemplate(contentName);
    if (!content || !content->Get<ITutorialCompleteStep>()) {
        Log::Error("the step '{}' of a tour has no template that says when it is done", contentName);
        isComplete.value = true;
        co_return;
    }
    if (!darkness) {
        darkness = std::make_shared<MaskOverlay>();
        darkness->SetAlpha(0.66f);
        darkness->Enable();
    }
    const auto scene = std::make_shared<StepScene>(*stepView, *content, darkness);
    const auto waiting = std::make_shared<Fiber>(FiberBucket::Manual);
    co_yield OnExit{[scene, waiting] {
        waiting->Terminate();
        scene->GiveBack();
    }};
    const TutorialStage& stage = scene->stage;
    const SceneObject& shown = stage.overlay->Owner();
    for (auto* element : shown.GetAllInTree<ITutorialDataProviderElement>(true)) {
        if (const auto provider = dataProviders->Get(element->GetID())) provider->InitializeElement(*element);
    }
    for (auto* element : shown.GetAllInTree<ITutorialSetupElement>(true)) element->SetupElement(stage);
    scene->LeaveUnchangedButtons();

    waiting->Start(shown.GetInTree<ITutorialCompleteStep>()->WaitForCompleteStepCondition(stage));
    while (waiting->Step() && scene->IsThere()) {
        scene->FollowBackKey();
        co_yield NextFrame{};
    }
    isComplete.value = waiting->IsTerminated();
    waiting->Terminate();

    stage.darkness->RemoveAllCutoutsFromLayer({});
    if (stage.overlay) {
        for (auto* element : stage.overlay->Owner().GetAllInTree<ITutorialTeardownElement>(true)) element->Teardown();
        scene->Close();
    }
    co_yield scene->closed->WaitForClose();
}
