#pragma once

#include "runtime/Fiber.h"
#include "ui/UIView.h"

// The title. Its buttons come after a moment, or with the first tap.
class IntroView final : public UIView {
public:
    static void Describe(Description<IntroView>& type);

    Event<> ViewClosed;  // the player wants to play

    static Routine AskToQuit();

protected:
    void ViewLoad(const ViewParameters&) override;
    void ViewWillAppear() override;
    void ViewDidAppear() override { fiber.Start(ShowButton()); }
    void ViewDidDisappear() override;
    void Update() override;

private:
    void StartGame() { Start(); }
    void SignInClicked();
    void Start();
    Routine ShowButton();
    static Routine SignInAndStart(Handle<IntroView> title);

    Handle<SceneObject> button, signInButton;
    Fiber fiber{*this};
};
