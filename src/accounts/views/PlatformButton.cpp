#include "accounts/views/PlatformButton.h"

#include "platform/L.h"

void PlatformButton::Describe(Description<PlatformButton>& type) {
    type.Extends<ButtonWithTitle>()
        .Field("applePivot", &PlatformButton::applePivot)
        .Field("facebookPivot", &PlatformButton::facebookPivot)
        .Field("action", &PlatformButton::action);
}

void PlatformButton::Initialize(AuthenticationType type, std::string accountType) {
    externalAccountType = std::move(accountType);
    applePivot->SetActive(externalAccountType == "apple");
    facebookPivot->SetActive(externalAccountType == "facebook");
    const bool isLogin = type == AuthenticationType::Login;
    action->SetText(L::Get(isLogin ? "Sign in with" : "Sign out of"));
    SetBackground(isLogin ? "button-green" : "button-blue");
    action->Set(&UILabel::mStrokeColor, title->mStrokeColor);
    action->Set(&UILabel::mEffectColor, title->mEffectColor);
    SetTitle(Authentication::NameOfAccount(externalAccountType));
}
