#include "levelplay/lessons/TutorialMessageView.h"

#include "levelplay/session/LevelSession.h"

void TutorialMessageView::Describe(Description<TutorialMessageView>& type) {
    type.Extends<UIView>().Field("frame", &TutorialMessageView::frame).Message("ButtonDimiss", &UIView::CloseWith<0>);
}

void TutorialMessageView::ViewLoad(const ViewParameters&) {
    auto* const* session = Parameter<LevelSession*>(0);
    const ITutorialStep* step = session ? (*session)->Tutorial().CurrentStep() : nullptr;
    message = step ? step->Message() : "";
}

void TutorialMessageView::ViewWillAppear() {
    auto& bubble = *frame->GetInstance<TutorialSpeechBubble>();
    bubble.SetMessage(message);
    bubble.SetFooterVisible(true);
    bubble.FitInto(Element().Size().x * 0.8f);
}
