#include "ui/ViewStackAnimation.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/UIController.h"
#include "ui/ViewAnimations.h"

namespace {

// Moves away while its view is covered, which takes some frames.
class SideBar : public Component, public IViewAnimateAtStackChange {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    Routine AnimateIn() override {
        co_yield FiberHelper::WaitForFrames(3);
        isHere = true;
    }
    Routine AnimateOut() override {
        co_yield FiberHelper::WaitForFrames(3);
        isHere = false;
    }
    bool isHere = true;
};

class PlainView : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};

struct ViewStackAnimationTest : testing::Test {
    PlainView& Push(bool hasTrigger, bool ignores = false, float delay = 0) {
        SceneObject& object = SceneObject::Create("View");
        object.Add<UIElement>().SetSize({640, 960});
        object.Add<SideBar>();
        if (hasTrigger) object.Add<ViewStackAnimationTrigger>().ignoreOtherTriggers = ignores;
        if (delay > 0) object.Add<ViewStackDelayNextAnimateIn>().delayDuration = delay;
        auto& view = object.Add<PlainView>();
        manager.ShowViewInstance(view, {});
        Frames(10);
        return view;
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame();
    }
    static bool IsHere(const UIView& view) { return view.Get<SideBar>()->isHere; }

    Scene scene;
    UIViewManager& manager = UIViewManager::CreateInstance();
};

TEST_F(ViewStackAnimationTest, CoveredViewsStepAsideDownToTheNextTrigger) {
    PlainView &a = Push(false), &b = Push(true), &c = Push(false);
    EXPECT_FALSE(IsHere(a));  // view b has covered view a
    EXPECT_TRUE(IsHere(b));   // view c has no trigger, so b stays
    PlainView& d = Push(true, false, 0.5f);
    EXPECT_FALSE(IsHere(b));
    EXPECT_FALSE(IsHere(c));
    d.Close();
    Frames(12);
    EXPECT_FALSE(IsHere(c));  // view d asked for half a second of delay
    Frames(40);
    EXPECT_TRUE(IsHere(b));
    EXPECT_TRUE(IsHere(c));
    EXPECT_FALSE(IsHere(a));
}

TEST_F(ViewStackAnimationTest, ATriggerThatIgnoresOthersStaysWithAllBelow) {
    PlainView &a = Push(false), &b = Push(true, true), &c = Push(false);
    Push(true);
    EXPECT_FALSE(IsHere(c));
    EXPECT_TRUE(IsHere(b));
    EXPECT_FALSE(IsHere(a));
}

TEST_F(ViewStackAnimationTest, WhatIsSwitchedOffWithItsViewComesBackWithIt) {
    const auto prefab = SceneObject::MakeTemplate("View");
    prefab->Add<UIElement>().SetSize({640, 960});
    prefab->Add<PlainView>().poolingAmount = 1;
    auto& toggled = SceneObject::Clone(*SceneObject::MakeTemplate("Toggled"), prefab.get());
    toggled.Add<ViewAnimatorToggleVisibility>();
    toggled.SetActive(false);
    manager.AddNewViewToPool(*prefab->Get<PlainView>());
    for (int i = 0; i < 3; ++i) {
        const auto shown = manager.ShowView("View", {});
        const SceneObject& part = *shown.View()->Owner().Find("Toggled");
        Frames(5);
        EXPECT_TRUE(part.IsActive());
        PlainView& above = Push(true);
        EXPECT_FALSE(part.IsActive());
        above.Close();
        Frames(8);
        EXPECT_TRUE(part.IsActive());
        shown.View()->Close();
        Frames(8);
    }
}

TEST_F(ViewStackAnimationTest, AListMayBeBuiltAnewWhileItsViewSlidesIn) {
    SceneObject& object = SceneObject::Create("View");
    object.Add<UIElement>().SetSize({640, 960});
    object.Add<ViewAnimatorSlideIn>().delay = 0.2f;
    auto& view = object.Add<PlainView>();
    SceneObject *old = &SceneObject::Create("Old", &object), *kept = &SceneObject::Create("Kept", &object);
    for (SceneObject* row : {old, kept}) {
        row->Add<UIButton>();
        row->Add<AnimatedButton>().SetConstantWobble(false);
    }
    manager.ShowViewInstance(view, {});
    Frames(3);
    old->Destroy();
    EXPECT_EQ(kept->LocalScale().x, 0);
    Frames(60);
    EXPECT_GT(kept->LocalScale().x, 0.5f);
}

TEST_F(ViewStackAnimationTest, AButtonStaysHiddenUntilItPopsUpAndIsThereWhenSwitchedOnLater) {
    SceneObject& object = SceneObject::Create("View");
    object.Add<UIElement>().SetSize({640, 960});
    object.Add<ViewAnimatorSlideIn>();
    SceneObject *seen = &SceneObject::Create("Seen", &object), *later = &SceneObject::Create("Later", &object);
    for (SceneObject* button : {seen, later}) {
        button->Add<UIButton>();
        button->Add<AnimatedButton>().SetConstantWobble(false);
    }
    manager.ShowViewInstance(object.Add<PlainView>(), {});
    later->SetActive(false);
    for (int i = 0; i < 3; ++i) {
        seen->Need<AnimatedButton>().SetDisabled(true);
        Frames(1);
        EXPECT_EQ(seen->LocalScale().x, 0);
    }
    later->SetActive(true);
    Frames(60);
    EXPECT_EQ(seen->LocalScale().x, 1);
    EXPECT_EQ(later->LocalScale().x, 1);
}

Routine Await(IUIController* controller, const PlainView* prefab, Handle<PlainView>* shown,
              EnumeratorResult<std::any> result) {
    co_yield controller->ShowAndWaitForView<PlainView>(prefab, [shown](PlainView& view) { *shown = &view; }, result);
}

TEST_F(ViewStackAnimationTest, ModulesWaitForTheAnswerOfTheirViews) {
    class NoTransition final : public IFullScreenTransition {
        Routine TransitionOut() override { co_return; }
        Routine TransitionIn() override { co_return; }
        void FullyOut() override {}
    };
    FullScreenManager screens(std::make_shared<NoTransition>());
    UIController controller(manager, screens);
    const Log::Capture complaints;
    const auto failing = controller.ViewDestroyed.Subscribe([](UIView&) { throw std::runtime_error("on purpose"); });
    const auto prefab = SceneObject::MakeTemplate("Question");
    prefab->Add<UIElement>().SetSize({640, 960});
    prefab->Add<PlainView>();

    Handle<PlainView> shown;
    EnumeratorResult<std::any> result;
    const auto fiber = Fiber::Run(Await(&controller, prefab->Get<PlainView>(), &shown, result));
    ASSERT_TRUE(shown);
    Frames(5);
    EXPECT_FALSE(fiber->IsTerminated());
    shown->Close(2);
    Frames(8);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_EQ(std::any_cast<int>(result.value), 2);

    Handle<PlainView> scoped;
    {
        auto scope = controller.CreateScopedView(*prefab->Get<PlainView>());
        scoped = scope.CreateView();
        Frames(3);
    }
    Frames(8);
    EXPECT_FALSE(scoped);
}

}  // namespace
