// Pages for those who draw and animate: nothing has to be played to see how something moves.
#pragma once

#include "engine/skeleton/SkeletalAnimation.h"
#include "runtime/Fiber.h"
#include "ui/UIEvent.h"
#include "ui/UIView.h"

// The view after a won level: `./play --show Gallery/TestAnimatingEffect`.
class TestAnimatingEffect final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }

protected:
    void ViewDidAppear() override;
};

// The view before a level comes and goes, again and again: `./play --show Gallery/TestViewAnimator`.
class TestViewAnimator final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }

protected:
    void ViewDidAppear() override { fiber->Start(ComeAndGo()); }

private:
    static Routine ComeAndGo();
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};

// A puppet, and a button for each of its animations: `./play --show Gallery/TestSkeletalAnimations`. Which puppet it is
// stands in that template.
class TestSkeletalAnimations final : public UIView {
public:
    static void Describe(Description<TestSkeletalAnimations>& type);

protected:
    void ViewDidAppear() override;

private:
    void AnimationClicked(UIEvent& event);
    void SetupPoseClicked();

    Handle<SkeletalAnimation> skeleton;
    bool forceUpdate = false;  // without a transition
    Handle<SceneObject> animationButtons, buttonPrefab;
};
