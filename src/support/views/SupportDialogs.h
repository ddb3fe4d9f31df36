// The small screens around a conversation. Each closes with `isConfirmed` when the player wants what it offers.
#pragma once

#include <functional>
#include <vector>

#include "inventory/EventRewardView.h"
#include "support/game/Backups.h"
#include "support/game/Pictures.h"
#include "ui/Instantiator.h"
#include "ui/TextInput.h"
#include "ui/UIEvent.h"
#include "ui/UILabel.h"
#include "ui/UIQuads.h"
#include "ui/UIView.h"

namespace UserSupport {

inline constexpr int isConfirmed = 1;

// There is a present in a letter.
class ClaimView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>().Message("Claim", &UIView::CloseWith<isConfirmed>);
    }
};

// There are new letters.
class AvailableMessagesPopupView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>().Message("GotoMessagesButtonClicked", &UIView::CloseWith<isConfirmed>);
    }
};

// A reward that nobody has asked for: shown with what the letter says.
class ClaimEngagementRewardsView final : public UIView {
public:
    static void Describe(Description<ClaimEngagementRewardsView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UILabel> messageLabel;
};

// A parcel that opens by itself. Shown with what is in it (a list of ItemAmount), which the player has already.
class UserSupportRewardView final : public EventRewardView {
public:
    static void Describe(auto& type) { type.template Extends<EventRewardView>(); }
};

// Asks the player for his name, and closes with it (a std::string).
class UserInformationInputView final : public UIView {
public:
    static void Describe(Description<UserInformationInputView>& type);

protected:
    void ViewWillAppear() override;
    void ViewDidAppear() override;

private:
    void Submit();
    void SubmitPressed() { Submit(); }

    Handle<InputFieldsForm> form;
    Handle<UILabel> errorMessageLabel;
    Subscription submitted;
};

// The player's progress and coins in one of two games.
class BackupDetailsRenderer final : public Component {
public:
    static void Describe(Description<BackupDetailsRenderer>& type);
    void Render(const BackupSummary& summary);

private:
    Handle<UILabel> levelsValue, coinsValue;
};

// Compares the player's present game with an older one. Shown with both (BackupSummary), and the date of the latter.
class BackupDialogueView final : public UIView {
public:
    static void Describe(Description<BackupDialogueView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<BackupDetailsRenderer> currentUserSettings, backedUpUserSettings;
    Handle<UILabel> backupDateLabel;
};

// The player chooses a picture, looks at it, and sends it.
class ImageUploadPreviewView final : public UIView {
public:
    static void Describe(Description<ImageUploadPreviewView>& type);

    Event<> Select, Upload;

    void ShowChoice();  // for the time before a picture was chosen
    void ShowPicture(std::shared_ptr<Texture> picture);
    void ShowProgress(const std::string& message);

protected:
    void ViewLoad(const ViewParameters&) override { ShowChoice(); }

private:
    void OnSelect(UIEvent&) { Select.Raise(); }  // only buttons: UICamera sends the same name with a bool
    void OnUpload() { Upload.Raise(); }

    Handle<UITextureQuad> imagePreview;
    Handle<SceneObject> imageIcon, selectButton, uploadButton, loadingIndicator;
    Handle<UILabel> progressLabel;
    vec2 largestPreview{0};
};

}  // namespace UserSupport
