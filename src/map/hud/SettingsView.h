#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/IAccount.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// Music, sounds and notifications on or off (the first two switches know their work), who plays, the ways to the help
// desk and back to the title, and which build this is. Rows that have nothing to offer here aren't there.
class SettingsView final : public UIView {
public:
    static void Describe(Description<SettingsView>& type);

protected:
    void ViewLoad(const ViewParameters&) override;
    void ViewWillAppear() override;
    void ViewWillDisappear() override { accountChanges.clear(); }

private:
    void CancelNotificationsClicked();
    void AccountClicked();
    void ToStartScreen();
    void OnHelp();
    void OnInformation();
    void OnPrivacy();
    void ShowDetails();

    void UpdateUI();
    void ShowDoors();
    void Arrange();

    std::vector<Handle<UIElement>> rows;  // from the top down
    Handle<UIElement> frame;
    Handle<UIInstantiator> notificationToggleButton, helpButton, startScreenButton;
    Handle<SceneObject> accountRow, doorsRow, linksRow, termsLink, privacyLink, details;
    Handle<UILabel> accountName;
    Handle<UIInstantiator> accountFace, accountButton;
    Handle<UILabel> versionLabel, levelDatabaseLabel, configVersionLabel;
    std::shared_ptr<IAccount> account;
    std::vector<Subscription> accountChanges;
};
