// The dialogs of signing in and out, in the order in which a player meets them.
#pragma once

#include <string>
#include <vector>

#include "accounts/views/PlatformButton.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UIEvent.h"
#include "ui/UIView.h"

// Stays open while the game does what the player has chosen in it, or until another one is signed in, or nobody any
// more.
class ChoiceView : public UIView {
public:
    static void Describe(Description<ChoiceView>& type);
    // Ends with the player's next choice, or with nothing once the view is closed, by him or by a change of screen.
    static Routine WaitForChoice(Handle<ChoiceView> view, EnumeratorResult<std::string> choice);

protected:
    void ViewWillAppear() override;
    void Choose(std::string what) { chosen = std::move(what); }

private:
    void PlatformButtonClicked(UIEvent& event) { Choose(event.sender->Need<PlatformButton>().ExternalAccountType()); }

    std::string chosen;
    Subscription userChanged;
};

// Shows what an account brings: a column of check marks, one for each advantage that it has.
class PlatformBenefitsComponent final : public Component {
public:
    static void Describe(Description<PlatformBenefitsComponent>& type);
    void Initialize(std::string accountType, bool isOneOfSeveral);
    Routine Animate();

private:
    struct PlatformBenefitUIInfo {
        static void Describe(Description<PlatformBenefitUIInfo>& type);
        std::string externalAccountType, iconSpriteName;
        int benefits = 0;
    };
    std::vector<Handle<SceneObject>> rings;  // shown until the mark appears
    std::vector<Handle<UISprite>> activeCheckMarks;
    Handle<UISprite> icon;  // which account it is, among several
    std::vector<PlatformBenefitUIInfo> platformBenefitInfos;
    std::size_t benefits = 0;
};

// Shows what signing in brings: (the types of accounts). The player can close it once he has been told everything.
class AuthenticationInfoView final : public ChoiceView {
public:
    static constexpr int wasRead = 1;  // how it closes, unless something other than the player closes it

    static void Describe(Description<AuthenticationInfoView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override { fiber.Start(Tell()); }
    void ViewWillDisappear() override { fiber.Terminate(); }
    void Update() override { fiber.Step(); }

private:
    Routine Tell();
    void CloseView() {
        if (canCloseView) Close(wasRead);
    }

    std::vector<Handle<UIInstantiator>> panels;  // one for each type of account
    Handle<UIInstantiator> continueButton;
    bool canCloseView = false;
    Fiber fiber{*this};
};

// One button for each type of account: (the types).
class LoginView final : public ChoiceView {
public:
    static void Describe(Description<LoginView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void InfoButtonOnClicked();

    std::vector<Handle<UIInstantiator>> platformButtons;
    Handle<UIElement> frame, choice;  // `choice` is shown only when there are several accounts
    std::vector<std::string> accountTypes;
};

// (the type of the account)
class LogoutView final : public ChoiceView {
public:
    static void Describe(Description<LogoutView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UIInstantiator> platformButton;
};

// Tells how a change of the account has ended, and what that means for the player's progress.
class AccountResultView : public UIView {
public:
    static void Describe(Description<AccountResultView>& type);

protected:
    void Tell(bool isGood, std::string title, std::string text, std::string progress);

private:
    Handle<UIInstantiator> frame;
    Handle<UILabel> info, progressInfo;
    Handle<SkeletalAnimation> gull;
};

// (an AuthenticationResult)
class AuthenticationResultView final : public AccountResultView {
public:
    static void Describe(auto& type) { type.template Extends<AccountResultView>(); }

protected:
    void ViewLoad(const ViewParameters& parameters) override;
};
