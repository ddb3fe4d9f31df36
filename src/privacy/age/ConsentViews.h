#pragma once

#include <memory>

#include "privacy/age/AgeInfoManager.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// The terms and the privacy policy, to be read and accepted. Who doesn't can only leave the game. Shown with the
// manager.
class UserConsentView : public UIView {
public:
    struct Accepted {  // what it closes with; anything else is no answer
        int age = 0;
    };
    static void Describe(Description<UserConsentView>& type);
    // The game isn't there yet, and its colour stands in the template.
    bool ShowBackfillQuad() const override { return false; }

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    virtual void OnConfirm() { Close(Accepted{}); }

    std::shared_ptr<AgeInfoManager> manager;  // null where somebody only looks at the view

private:
    void OnClose();
    void OnInformation();
    void OnPrivacy();
    void TakeOut(SceneObject& row, float height);

    Handle<UIInstantiator> frame;
    Handle<SceneObject> terms, privacy;
};

// Steps by one, and by more the longer it is held.
class AgeInfoIncrementButton final : public Component {
public:
    static void Describe(Description<AgeInfoIncrementButton>& type);
    Event<int> onValueIncrement;

protected:
    void Started() override;
    void Disabled() override { Release(); }

private:
    void OnPress(bool isDown);
    void Release() { loopFiber->Terminate(); }
    void Step(int size) { onValueIncrement.Raise(isNegative ? -size : size); }
    Routine Repeat();

    bool isNegative = false;
    std::shared_ptr<Fiber> loopFiber = Fiber::Of(*this);
    Subscription returned;
};

// Also asks how old the player is, and lets nobody through who is too young.
class AgeInfoView final : public UserConsentView {
public:
    static void Describe(Description<AgeInfoView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void OnConfirm() override;

private:
    static constexpr int maxAge = 100;
    void OnValueIncrement(int value);

    Handle<UILabel> labelAge;
    Handle<AgeInfoIncrementButton> buttonIncrement, buttonDecrement;
    std::vector<Subscription> steps;
    int selectedAge = 0;
};
