#include "liveops/eventmaps/row/OneLifeChallengeLevelResultView.h"

#include "base/Text.h"
#include "levelplay/screen/GameView.h"
#include "map/EventDialog.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/Dialogs.h"

void OneLifeChallengeLevelResultDot::Describe(Description<OneLifeChallengeLevelResultDot>& type) {
    type.Extends<Component>()
        .Field("completedRoot", &OneLifeChallengeLevelResultDot::completedRoot)
        .Field("uncompletedRoot", &OneLifeChallengeLevelResultDot::uncompletedRoot)
        .Field("levelNumber", &OneLifeChallengeLevelResultDot::levelNumber)
        .Field("checkMark", &OneLifeChallengeLevelResultDot::checkMark)
        .Field("failMark", &OneLifeChallengeLevelResultDot::failMark);
}

void OneLifeChallengeLevelResultDot::Show(int number, bool isCompleted) {
    levelNumber->SetText(std::to_string(number));
    completedRoot->SetActive(isCompleted);
    uncompletedRoot->SetActive(!isCompleted);
    checkMark->SetActive(false);
    failMark->SetActive(false);
}

Routine OneLifeChallengeLevelResultDot::AnimateMark(bool isCompleted) {
    constexpr float height = 8;
    const Handle<SceneObject> mark = isCompleted ? checkMark : failMark;
    co_yield FiberHelper::Wait(0.2f);
    mark->SetActive(true);
    co_yield FiberAnimation::ScaleTransform(mark, vec3(height), vec3(1), {}, 0.2f);
}

void OneLifeChallengeLevelResultView::Describe(Description<OneLifeChallengeLevelResultView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &OneLifeChallengeLevelResultView::dialog)
        .Field("completedPivot", &OneLifeChallengeLevelResultView::completedPivot)
        .Field("failedPivot", &OneLifeChallengeLevelResultView::failedPivot)
        .Field("progress", &OneLifeChallengeLevelResultView::progress)
        .Field("dotTemplate", &OneLifeChallengeLevelResultView::dotTemplate)
        .Message("ConfirmClicked", &UIView::CloseWith<0>);
}

void OneLifeChallengeLevelResultView::ViewLoad(const ViewParameters&) {
    if (const Input* given = Parameter<Input>(0)) input = *given;
    const bool isWon = input.isCompleted;
    completedPivot->SetActive(isWon);
    failedPivot->SetActive(!isWon);
    auto* frame = dialog->GetInstance<DialogFrame>();
    frame->SetTitle(L::Get(isWon ? "Well Done!" : "You Failed!"));
    frame->SetRibbon(isWon ? "ribbon-green" : "ribbon-red");
    auto* text = dialog->GetInstance<EventDialog>();
    text->SetStage(isWon ? "stage-sea" : "stage-dusk");
    text->SetButtonTitle(L::Get(isWon ? "Continue!" : "Try Again!"));
    const int left = input.levelCount - input.level - 1;
    text->SetMessage(!isWon     ? L::Get("Back to level 1 …")
                     : left < 1 ? L::Get("The treasure is yours!")
                                : Text::Fill(L::Get("{0} {0|level|levels} to the treasure!"), {std::to_string(left)}));
    if (!isWon) {
        GameView::SetMusic(nullptr);  // until the view closes
        SoundDatabase::Instance().levelFailed.Play();
    }

    constexpr float width = 404;  // from the first dot to the last
    for (int i = 0; i < input.levelCount; ++i) {
        SceneObject& object = SceneObject::Clone(*dotTemplate, progress.Get());
        const float part =
            input.levelCount > 1 ? static_cast<float>(i) / static_cast<float>(input.levelCount - 1) : 0.5f;
        object.SetLocalPosition({(part - 0.5f) * width, 0, -1});
        object.SetLayerOfTree(progress->Layer());
        object.SetActive(true);
        auto& dot = object.Need<OneLifeChallengeLevelResultDot>();
        dot.Show(i + 1, i < input.level || (i == input.level && isWon));
        if (i < input.level) dot.ShowMark();
        dots.emplace_back(&dot);
    }
}

void OneLifeChallengeLevelResultView::ViewDidAppear() {
    if (input.level >= 0 && input.level < static_cast<int>(dots.size()))
        fiber->Start(dots[static_cast<std::size_t>(input.level)]->AnimateMark(input.isCompleted));
}

void OneLifeChallengeLevelResultView::ViewWillDisappear() {
    fiber->Terminate();
    if (!input.isCompleted) GameView::SetMusic(&SoundDatabase::Instance().eventMapMusic);
}
