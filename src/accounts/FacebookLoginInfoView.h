#pragma once

#include <array>

#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILayouts.h"
#include "ui/UIView.h"

// What the player was about to do when it turned out that he needs an account for it.
enum class LoginContext : int { Friends = 0, Lives = 1, Cloud = 2, Compete = 3, Inbox = 4 };

// Shows what the social network brings, beginning with what the player wanted: (a LoginContext). It closes with 1 when
// he has signed in.
class FacebookLoginInfoView final : public UIView {
public:
    static void Describe(Description<FacebookLoginInfoView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void Setup(LoginContext context);
    void Connect();
    static Routine DoFacebookLogin(Handle<FacebookLoginInfoView> view);

    Handle<UIInstantiator> dialog, connectButton;
    Handle<UIFlowLayout> flowLayout;
    Handle<SceneObject> cloudObject, competeObject, inboxObject, livesObject;
    Handle<SceneObject> cloudObjectIcon, competeObjectIcon, inboxObjectIcon, livesObjectIcon;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};
