#include "game/samples/TestAnimations.h"

#include "engine/assets/Resources.h"
#include "game/samples/ViewSamples.h"
#include "levelplay/session/LevelSession.h"
#include "lobby/LevelResultView.h"
#include "lobby/level/QXDLevelStartView.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/UIViewManager.h"

void TestAnimatingEffect::ViewDidAppear() {
    UIViewManager::Instance().ShowView<LevelResultView>(
        std::make_shared<LevelSession>(LevelProxy("Main", {2}), LevelServices()));
}

Routine TestViewAnimator::ComeAndGo() {
    while (true) {
        const Handle<QXDLevelStartView> view(
            &Resources::Clone("LevelPlaying/LevelStartView").Need<QXDLevelStartView>());
        UIViewManager::Instance().ShowViewInstance(*view);
        FillLevelStart(*view, 0);
        co_yield FiberHelper::Wait(1);
        if (view) view->Close(0);
        co_yield FiberHelper::Wait(1);
    }
}

void TestSkeletalAnimations::Describe(Description<TestSkeletalAnimations>& type) {
    type.Extends<UIView>()
        .Field("skeleton", &TestSkeletalAnimations::skeleton)
        .Field("forceUpdate", &TestSkeletalAnimations::forceUpdate)
        .Field("animationButtons", &TestSkeletalAnimations::animationButtons)
        .Field("buttonPrefab", &TestSkeletalAnimations::buttonPrefab)
        .Message("AnimationClicked", &TestSkeletalAnimations::AnimationClicked)
        .Message("SetupPoseClicked", &TestSkeletalAnimations::SetupPoseClicked);
}

void TestSkeletalAnimations::ViewDidAppear() {
    for (const auto& animation : skeleton->Data()->animations) {
        auto& button = SceneObject::Clone(*buttonPrefab, animationButtons.Get()).Need<ButtonWithTitle>();
        button.Owner().SetName(animation.name);
        button.Owner().SetLayerOfTree(Owner().Layer());
        button.SetTitle(animation.name);
        button.SetBackground("button-blue");
        button.SetReceiver({&Owner(), "AnimationClicked"});
    }
    animationButtons->Need<UILayout>().Layout();
}

void TestSkeletalAnimations::AnimationClicked(UIEvent& event) {
    skeleton->PlayAnimation(0, event.sender->Name(), true, forceUpdate);
}

void TestSkeletalAnimations::SetupPoseClicked() {
    skeleton->SetAnimationName("");
    skeleton->SetToSetupPose();
}
