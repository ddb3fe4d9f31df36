#pragma once

#include "accounts/Authentication.h"
#include "ui/AnimatedButton.h"

// Signs in to an account or out of it: "Sign in with Seagull Post". Its receiver finds it as the sender of the click.
class PlatformButton final : public ButtonWithTitle {
public:
    static void Describe(Description<PlatformButton>& type);
    void Initialize(AuthenticationType type, std::string accountType);
    const std::string& ExternalAccountType() const { return externalAccountType; }

private:
    std::string externalAccountType;
    Handle<SceneObject> applePivot, facebookPivot;  // the picture of each
    Handle<UILabel> action;                         // what the click does; the title names the account
};
