#include "levelplay/effects/BonusPieceCollectedEffect.h"

#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "levels/PieceId.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/ZSorter.h"

namespace {

constexpr float flight = 0.4f, firstFrame = 8.0f / 60;
constexpr float paperWidth = 300;

// Breaks a message that is too long for one line near its middle, so that no word stands alone in the second.
void SetMessage(UILabel& label, const std::string& message) {
    label.SetText(message);
    const float length = label.MeasurePrint(message, label.mTextHeight).x;
    auto& element = label.Owner().Need<UIElement>();
    element.SetSize({length > paperWidth ? std::min(length * 0.61f, paperWidth) : paperWidth, element.Size().y});
}

std::string SkinOf(const MatchFlag& color) {
    return color == MatchFlag::Blue     ? "blue"
           : color == MatchFlag::Green  ? "green"
           : color == MatchFlag::Purple ? "pink"
           : color == MatchFlag::Yellow ? "yellow"
                                        : "red";
}

}  // namespace

void BonusPieceCollectedEffect::Describe(Description<BonusPieceCollectedEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("skeleton", &BonusPieceCollectedEffect::skeleton)
        .Field("label", &BonusPieceCollectedEffect::label)
        .Field("counter", &BonusPieceCollectedEffect::counter)
        .Field("counterPivot", &BonusPieceCollectedEffect::counterPivot)
        .Field("counterScaleCurve", &BonusPieceCollectedEffect::counterScaleCurve);
}

Routine BonusPieceCollectedEffect::AnimationLogic(EffectParameters parameters) {
    if (shown) {
        Owner().SetLocalScale(0);
        co_yield NextFrame{};
        co_return;
    }
    shown = this;
    co_yield OnExit{[] { shown = nullptr; }};
    skeleton->SetSkinName(SkinOf(Parameter<MatchFlag>(parameters, 0)));
    label->SetAlpha(0);
    SetMessage(*label, Parameter<std::string>(parameters, 2));
    counter->SetText(Parameter<std::string>(parameters, 3));
    SoundDatabase::Instance().fortuneCookieCollected.Play();

    Fiber show(FiberBucket::Manual);
    show.Start(FiberHelper::RunParallel(
        {Cookie(Parameter(parameters, 1, Owner().Position())),
         FiberAnimation::ScaleTransform(counterPivot, vec3(0), vec3(1), counterScaleCurve, 0)}));
    while (show.Step()) {
        if (Input::WentUp(0) && Time::Delta() > 0) show.StepUntilTerminated();
        co_yield NextFrame{};
    }
}

Routine BonusPieceCollectedEffect::Cookie(vec3 start) {
    ZLayerExtension::AdjustTransform(ZLayer::EffectOverlay, Owner());
    const vec3 end = Owner().Position();
    const auto entry = skeleton->PlayAnimation(0, "animation", false, true);
    entry->SetTime(firstFrame);
    co_yield FiberAnimation::MoveTransform(&Owner(), {vec2(start), end.z}, end, Curve(), flight);
    // The message is as clear as the paper that it stands on.
    auto* puppet = skeleton->GetSkeleton();
    const auto* paper = puppet ? puppet->FindSlot("fortune_txt") : nullptr;
    for (float rest = entry->endTime - 0.3f; rest > 0; rest -= Time::Delta()) {
        label->SetAlpha(paper ? paper->color.a : 1);
        co_yield NextFrame{};
    }
    co_yield FiberHelper::Wait(0.5f);
}
