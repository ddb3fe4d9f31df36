// The buttons of the game: a UIButton that pops in, gives way when it is pressed, and breathes a little; with a title,
// a picture, a badge or a switch. Their templates are in Resources/UI/Blocks, and instantiators set their properties.
#pragma once

#include <string>

#include "runtime/Fiber.h"
#include "ui/UIButton.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

class AnimatedButton : public Component {
public:
    enum class ButtonMood : int { Neutral = 0, Confirm = 1, Dismiss = 2 };  // it chooses the sound

    static void Describe(Description<AnimatedButton>& type);

    UIButton& Button() const { return Owner().Need<UIButton>(); }
    MethodReference Receiver() const { return Button().receiver; }
    void SetReceiver(MethodReference receiver) { Button().receiver = std::move(receiver); }

    ButtonMood mood = ButtonMood::Neutral;
    bool ConstantWobble() const { return constantWobble; }
    void SetConstantWobble(bool isOn);
    bool IsDisabled() const { return !Button().IsEnabled(); }
    void SetDisabled(bool isDisabled);

    // For views that slide in: PrepareAppearAnim hides the button, and PlayAppearAnim lets it pop up.
    void PrepareAppearAnim() { Owner().SetLocalScale(0); }
    void PlayAppearAnim(float delay);

protected:
    void Created() override;
    void Disabled() override { animFiber.Terminate(); }
    void Update() override;
    virtual void HandleButtonClicked();
    virtual void ReflectState() { Rest(); }

private:
    void ViewWillAppear();
    void Rest();
    Routine AnimateAppear(float delay);

    bool constantWobble = true, isHeld = false;
    float animationOffset = 0, give = 0;  // how far it has given way to the finger, from 0 to 1
    Fiber animFiber{*this};
    Subscription clicked, pressed, released;
};

class ButtonWithTitle : public AnimatedButton {
public:
    static void Describe(Description<ButtonWithTitle>& type);
    std::string Title() const { return title ? title->Text() : std::string(); }
    void SetTitle(std::string text);
    std::string Background() const { return background ? background->SpriteName() : std::string(); }
    void SetBackground(std::string name);

protected:
    Handle<UILabel> title;
    Handle<UISprite> background;
};

// Changes between on and off with each click.
class ButtonToggle final : public ButtonWithTitle {
public:
    static void Describe(Description<ButtonToggle>& type);
    bool IsOn() const { return isOn; }
    void SetIsOn(bool value);
    std::string Icon() const { return icon ? icon->SpriteName() : std::string(); }
    void SetIcon(std::string name);

protected:
    void HandleButtonClicked() override;
    void ReflectState() override;

private:
    bool isOn = false;
    Handle<UISprite> icon, offIcon;
    Handle<SceneObject> onPivot, offPivot;
    Handle<UILabel> offLabel;
};

class ButtonWithIcon : public ButtonWithTitle {
public:
    static void Describe(Description<ButtonWithIcon>& type);
    std::string Icon() const { return icon ? icon->SpriteName() : std::string(); }
    void SetIcon(std::string name);

protected:
    void LateUpdate() override;

private:
    Handle<UISprite> icon;
    std::string arrangedTitle;
    float arrangedWidth = 0;
};

// Has a small sign at its corner, as long as there is something to say.
class ButtonWithBadge final : public AnimatedButton {
public:
    static void Describe(Description<ButtonWithBadge>& type);
    std::string BadgeText() const { return badgeLabel->Text(); }
    void SetBadgeText(std::string text);
    std::string IconSpriteName() const { return icon->SpriteName(); }
    void SetIconSpriteName(std::string name) { icon->SetSpriteName(name); }
    std::string Background() const { return background->SpriteName(); }
    void SetBackground(std::string name) { background->SetSpriteName(name); }

private:
    Handle<UISprite> background;
    Handle<SceneObject> badge;
    Handle<UILabel> badgeLabel;
    Handle<UISprite> icon;
};

// A button that shows a spinner while it is disabled because something is loading.
class ButtonWithSpinner final : public AnimatedButton {
public:
    static void Describe(Description<ButtonWithSpinner>& type);
    std::string PrimaryTitle() const { return primaryButtonLabel->Text(); }
    void SetPrimaryTitle(std::string text) { primaryButtonLabel->SetText(std::move(text)); }
    std::string LoadingTitle() const { return loadingButtonLabel->Text(); }
    void SetLoadingTitle(std::string text) { loadingButtonLabel->SetText(std::move(text)); }
    bool Spinning() const { return isSpinning; }
    void SetSpinning(bool value);

protected:
    void ReflectState() override;

private:
    Handle<UILabel> primaryButtonLabel, loadingButtonLabel;
    Handle<SceneObject> spinner, primaryButton, loadingButton;
    bool isSpinning = false;
};
