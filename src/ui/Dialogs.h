// The dialogs that every module can show, and how they are asked for without knowing the views.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "ui/Instantiator.h"
#include "ui/UIButton.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIViewManager.h"

// The frame of a dialog: a title on a ribbon, and a cross where it can be closed.
class DialogFrame final : public Component {
public:
    static void Describe(Description<DialogFrame>& type);
    std::string Title() const { return title ? title->Text() : std::string(); }
    void SetTitle(std::string text);
    bool HasCloseButton() const { return closeButton && closeButton->Owner().IsActiveSelf(); }
    void SetHasCloseButton(bool hasOne);
    MethodReference CloseReceiver() const { return closeButton ? closeButton->receiver : MethodReference(); }
    void SetCloseReceiver(MethodReference receiver);
    std::string Ribbon() const { return ribbon ? ribbon->SpriteName() : std::string(); }
    void SetRibbon(const std::string& spriteName);  // ribbon, ribbon-red, ribbon-yellow, ribbon-green, ribbon-purple

private:
    Handle<UILabel> title;
    Handle<UIButton> closeButton;
    Handle<UISprite> ribbon;
};

// A question or a message with one or two buttons: (title, message, button, second button, picture), all texts, those
// at the end may be missing or empty. It closes with 0 or 1, and with -1 when nobody pressed one: a change of screen
// closes all dialogs.
class MessageBoxView final : public UIView {
public:
    static void Describe(Description<MessageBoxView>& type);

protected:
    void Created() override;
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillDisappear() override { Close(-1); }  // does nothing when a button has already closed the dialog

private:
    std::string Text(std::size_t index) const;

    Handle<UIInstantiator> frame, button0, button1;
    Handle<UILabel> message;
    Handle<UISprite> icon;
    vec2 messageSize{0}, messagePlace{0};
};

// Something takes its time: (message). It is closed by who opened it.
class ProgressView final : public UIView {
public:
    static void Describe(Description<ProgressView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UILabel> title;
};

// Shows a window that comes up by itself, wherever the player is. One that opened while screens change would be closed
// with the old one, or lie behind the new one. So this waits until they rest, until no level is played, and until
// requests aren't held back, as the answer may need them. If a change of screen closes the window all the same, with a
// number below 0, it is shown again.
Routine ShowUnasked(std::function<UIViewState()> show, EnumeratorResult<int> answer = {});

// These interfaces show dialogs for modules that don't know the views. The answer comes by the state of what was shown,
// or by the view itself.
class IDialogViewProvider {
public:
    virtual ~IDialogViewProvider() = default;
    virtual UIViewState ShowProgressView(std::string message) = 0;
    virtual UIViewState ShowMessageBox(std::string title, std::string message, std::string buttonName0,
                                       std::string buttonName1 = {}) = 0;
};

class IBasicDialogViewController {
public:
    virtual ~IBasicDialogViewController() = default;
    virtual UIView* ShowBasicDialogView(std::string header, std::string message, std::string button0,
                                        std::string button1 = {}) = 0;
    // Waits until the view begins to close. The result is 0 or 1, or nothing if the player hasn't closed it himself.
    virtual Routine WaitForClosingResult(Handle<UIView> view, EnumeratorResult<std::any> result) = 0;
    virtual void CloseBasicDialogView(Handle<UIView> view) = 0;
    // Tells something that the player hasn't asked for, and waits until he has read it.
    virtual Routine TellUnasked(std::string header, std::string message, std::string button) = 0;
};

class ISpinnerViewController {
public:
    virtual ~ISpinnerViewController() = default;
    virtual UIView* ShowSpinnerView(std::string message) = 0;
    virtual void CloseSpinnerView(Handle<UIView> view) = 0;
};

class DialogViewProvider : public IDialogViewProvider,
                           public IBasicDialogViewController,
                           public ISpinnerViewController {
public:
    UIViewState ShowProgressView(std::string message) override;
    UIViewState ShowMessageBox(std::string title, std::string message, std::string buttonName0,
                               std::string buttonName1) override;

    UIView* ShowBasicDialogView(std::string header, std::string message, std::string button0,
                                std::string button1) override;
    Routine WaitForClosingResult(Handle<UIView> view, EnumeratorResult<std::any> result) override;
    void CloseBasicDialogView(Handle<UIView> view) override;
    Routine TellUnasked(std::string header, std::string message, std::string button) override;
    UIView* ShowSpinnerView(std::string message) override;
    void CloseSpinnerView(Handle<UIView> view) override { CloseBasicDialogView(view); }
};
