#pragma once

#include <string>
#include <vector>

#include "accounts/settings/SettingsState.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIViewManager.h"

// One of the two games, with its title, its level, and the player's items.
class SettingsCard final : public Component {
public:
    static void Describe(Description<SettingsCard>& type);
    // Amounts that are smaller than in the other game are shown paler.
    void Show(const SettingsState& state, const SettingsState& other);

    std::string Title() const { return title ? title->Text() : std::string(); }
    void SetTitle(std::string text);
    std::string Sign() const { return sign ? sign->SpriteName() : std::string(); }
    void SetSign(std::string name);

private:
    Handle<UILabel> title, level;
    Handle<UISprite> sign;
    std::vector<Handle<UILabel>> amounts;
};

// Lets the player choose between this device's game and that of the account which he has signed in with: (local,
// remote), both of them a SettingsState.
class UserSettingsProviderSettingsDiffView final : public UIView {
public:
    // The numbers with which the player closes it.
    static constexpr int keepDevice = 1, takeAccount = 2;

    static void Describe(Description<UserSettingsProviderSettingsDiffView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillDisappear() override { Close(-1); }  // unless the player has chosen

private:
    Handle<UIInstantiator> local, remote;
};
