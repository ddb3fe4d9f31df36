#include "game/views/NoInternetErrorView.h"

#include "ui/AnimatedButton.h"

void NoInternetErrorView::ViewLoad(const ViewParameters&) {
    if (const auto* text = Parameter<std::string>(0)) frame->GetInstance<DialogFrame>()->SetTitle(*text);
    if (const auto* text = Parameter<std::string>(1)) message->SetText(*text);
    if (const auto* text = Parameter<std::string>(2)) button->GetInstance<ButtonWithTitle>()->SetTitle(*text);
    button->GetInstance<UIButton>()->clickOnEscapeKey = true;
}
