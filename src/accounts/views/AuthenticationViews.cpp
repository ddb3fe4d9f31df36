#include "accounts/views/AuthenticationViews.h"

#include <algorithm>

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/IAccount.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/Dialogs.h"

// ---- A choice

void ChoiceView::Describe(Description<ChoiceView>& type) {
    type.Extends<UIView>()
        .Message("ButtonCloseClicked", &UIView::CloseWith<0>)
        .Message("PlatformButtonClicked", &ChoiceView::PlatformButtonClicked);
}

void ChoiceView::ViewWillAppear() {
    if (const auto account = ManagerRepository::Find<IAccount>())
        userChanged = account->userChanged.Subscribe([this](auto&&...) { Close(0); });
}

Routine ChoiceView::WaitForChoice(Handle<ChoiceView> view, EnumeratorResult<std::string> choice) {
    choice.value.clear();
    if (view) view->chosen.clear();
    while (view && view->chosen.empty() && !view->IsClosing()) co_yield NextFrame{};
    if (view) choice.value = view->chosen;
}

// ---- What it brings

void PlatformBenefitsComponent::PlatformBenefitUIInfo::Describe(Description<PlatformBenefitUIInfo>& type) {
    type.Field("externalAccountType", &PlatformBenefitUIInfo::externalAccountType)
        .Field("iconSpriteName", &PlatformBenefitUIInfo::iconSpriteName)
        .Field("benefits", &PlatformBenefitUIInfo::benefits);
}

void PlatformBenefitsComponent::Describe(Description<PlatformBenefitsComponent>& type) {
    type.Extends<Component>()
        .Field("rings", &PlatformBenefitsComponent::rings)
        .Field("activeCheckMarks", &PlatformBenefitsComponent::activeCheckMarks)
        .Field("icon", &PlatformBenefitsComponent::icon)
        .Field("platformBenefitInfos", &PlatformBenefitsComponent::platformBenefitInfos);
}

void PlatformBenefitsComponent::Initialize(std::string accountType, bool isOneOfSeveral) {
    icon->Owner().SetActive(isOneOfSeveral);
    const auto info = std::ranges::find(platformBenefitInfos, accountType, &PlatformBenefitUIInfo::externalAccountType);
    if (info == platformBenefitInfos.end()) return;
    icon->SetSpriteName(info->iconSpriteName);
    benefits = static_cast<std::size_t>(info->benefits);
}

// The marks appear one after another, within a second.
Routine PlatformBenefitsComponent::Animate() {
    for (std::size_t i = 0; i < benefits; ++i) {
        rings[i]->SetActive(false);
        activeCheckMarks[i]->Owner().SetActive(true);
        SoundDatabase::Instance().receivePoints.Play();
        co_yield FiberAnimation::Animate(1 / static_cast<float>(benefits), [mark = activeCheckMarks[i]](float t) {
            const float rest = 1 - std::min(1.0f, t * 1.6f);
            mark->SetAlpha(1 - rest);
            mark->Owner().SetLocalScale(1 + 1.2f * rest * rest);
        });
    }
}

void AuthenticationInfoView::Describe(Description<AuthenticationInfoView>& type) {
    type.Extends<ChoiceView>()
        .Field("panels", &AuthenticationInfoView::panels)
        .Field("continueButton", &AuthenticationInfoView::continueButton)
        .Message("CloseView", &AuthenticationInfoView::CloseView);
}

void AuthenticationInfoView::ViewLoad(const ViewParameters&) {
    const auto* given = Parameter<std::vector<std::string>>(0);
    const auto accountTypes = given ? *given : std::vector<std::string>();
    for (std::size_t i = 0; i < panels.size(); ++i) {
        panels[i]->Owner().SetActive(i < accountTypes.size());
        if (i < accountTypes.size())
            panels[i]->GetInstance<PlatformBenefitsComponent>()->Initialize(accountTypes[i], accountTypes.size() > 1);
    }
}

Routine AuthenticationInfoView::Tell() {
    std::vector<Routine> animations;
    for (const auto& panel : panels) {
        if (panel->Owner().IsActiveSelf())
            animations.push_back(panel->GetInstance<PlatformBenefitsComponent>()->Animate());
    }
    co_yield FiberHelper::RunParallel(std::move(animations));
    canCloseView = true;
    continueButton->Owner().SetActive(true);
    continueButton->GetInstance<AnimatedButton>()->PlayAppearAnim(0);
}

// ---- Signing in and out

void LoginView::Describe(Description<LoginView>& type) {
    type.Extends<ChoiceView>()
        .Field("platformButtons", &LoginView::platformButtons)
        .Field("frame", &LoginView::frame)
        .Field("choice", &LoginView::choice)
        .Message("InfoButtonOnClicked", &LoginView::InfoButtonOnClicked);
}

void LoginView::ViewLoad(const ViewParameters&) {
    if (const auto* types = Parameter<std::vector<std::string>>(0)) accountTypes = *types;
    for (std::size_t i = 0; i < platformButtons.size(); ++i) {
        platformButtons[i]->Owner().SetActive(i < accountTypes.size());
        if (i < accountTypes.size())
            platformButtons[i]->GetInstance<PlatformButton>()->Initialize(AuthenticationType::Login, accountTypes[i]);
    }
    const bool hasChoice = accountTypes.size() > 1;
    choice->Owner().SetActive(hasChoice);
    if (!hasChoice) return;
    const float height = choice->Size().y;
    frame->SetSizeAndDoLayout(frame->Size() + vec2(0, height));
    frame->SetLocalPosition(vec2(frame->Owner().LocalPosition()) - vec2(0, height / 2));
}

void LoginView::InfoButtonOnClicked() { UIViewManager::Instance().ShowView<AuthenticationInfoView>(accountTypes); }

void LogoutView::Describe(Description<LogoutView>& type) {
    type.Extends<ChoiceView>().Field("platformButton", &LogoutView::platformButton);
}

void LogoutView::ViewLoad(const ViewParameters&) {
    if (const auto* type = Parameter<std::string>(0))
        platformButton->GetInstance<PlatformButton>()->Initialize(AuthenticationType::Logout, *type);
}

// ---- What came of it

void AccountResultView::Describe(Description<AccountResultView>& type) {
    type.Extends<UIView>()
        .Field("frame", &AccountResultView::frame)
        .Field("info", &AccountResultView::info)
        .Field("progressInfo", &AccountResultView::progressInfo)
        .Field("gull", &AccountResultView::gull)
        .Message("CloseView", &UIView::CloseWith<0>);
}

void AccountResultView::Tell(bool isGood, std::string title, std::string text, std::string progress) {
    frame->GetInstance<DialogFrame>()->SetTitle(std::move(title));
    info->SetText(std::move(text));
    progressInfo->SetText(std::move(progress));
    gull->SetAnimationName(isGood ? "Happy" : "Sad");
}

void AuthenticationResultView::ViewLoad(const ViewParameters&) {
    const auto* given = Parameter<AuthenticationResult>(0);
    const AuthenticationResult result = given ? *given : AuthenticationResult{.Succeeded = true};
    const std::string account = Authentication::NameOfAccount(result.ExternalAccountType);
    if (result.Type == AuthenticationType::Login) {
        if (result.Succeeded)
            Tell(true, L::Get("Welcome!"), Text::Fill(L::Get("You have successfully signed in to {0}."), {account}),
                 L::Get("Your account keeps your progress from now on."));
        else
            Tell(false, L::Get("Oh no!"),
                 Text::Fill(L::Get("An error occurred when trying to sign in to {0}."), {account}),
                 L::Get("Your progress is safe on this device."));
    } else {
        if (result.Succeeded)
            Tell(true, L::Get("See you soon!"), L::Get("You have successfully signed out."),
                 L::Get("Your progress stays on this device."));
        else
            Tell(false, L::Get("Oh no!"), L::Get("An error occurred when trying to sign out."),
                 L::Get("Your progress is safe on this device."));
    }
}
