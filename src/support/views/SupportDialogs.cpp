#include "support/views/SupportDialogs.h"

#include "base/Text.h"
#include "platform/L.h"

namespace UserSupport {

// ---- Presents

void ClaimEngagementRewardsView::Describe(Description<ClaimEngagementRewardsView>& type) {
    type.Extends<UIView>()
        .Field("messageLabel", &ClaimEngagementRewardsView::messageLabel)
        .Message("OnClaim", &UIView::CloseWith<isConfirmed>);
}

void ClaimEngagementRewardsView::ViewLoad(const ViewParameters&) {
    if (const auto* message = Parameter<std::string>(0)) messageLabel->SetText(*message);
}

// ---- The player's name

void UserInformationInputView::Describe(Description<UserInformationInputView>& type) {
    type.Extends<UIView>()
        .Field("form", &UserInformationInputView::form)
        .Field("errorMessageLabel", &UserInformationInputView::errorMessageLabel)
        .Message("SubmitPressed", &UserInformationInputView::SubmitPressed);
}

void UserInformationInputView::ViewWillAppear() {
    errorMessageLabel->SetText({});
    submitted = form->submit.Subscribe([this](const std::string&) { Submit(); });
}

// Opens the keyboard at once, because the player was already writing a letter.
void UserInformationInputView::ViewDidAppear() { form->Owner().GetInTree<InputField>()->OnSelected(); }

void UserInformationInputView::Submit() {
    if (form->IsInputValid())
        Close(std::string(Text::Trim(form->GetValues()["Name"])));
    else
        errorMessageLabel->SetText(std::string(Text::Trim(form->GetErrorMessage())));
}

// ---- A saved game

void BackupDetailsRenderer::Describe(Description<BackupDetailsRenderer>& type) {
    type.Extends<Component>()
        .Field("levelsValue", &BackupDetailsRenderer::levelsValue)
        .Field("coinsValue", &BackupDetailsRenderer::coinsValue);
}

void BackupDetailsRenderer::Render(const BackupSummary& summary) {
    levelsValue->SetText(std::to_string(summary.MaxReachedLevel));
    coinsValue->SetText(std::to_string(summary.Coins));
}

void BackupDialogueView::Describe(Description<BackupDialogueView>& type) {
    type.Extends<UIView>()
        .Field("currentUserSettings", &BackupDialogueView::currentUserSettings)
        .Field("backedUpUserSettings", &BackupDialogueView::backedUpUserSettings)
        .Field("backupDateLabel", &BackupDialogueView::backupDateLabel)
        .Message("Applied", &UIView::CloseWith<isConfirmed>);
}

void BackupDialogueView::ViewLoad(const ViewParameters&) {
    if (const auto* summary = Parameter<BackupSummary>(0)) currentUserSettings->Render(*summary);
    if (const auto* summary = Parameter<BackupSummary>(1)) backedUpUserSettings->Render(*summary);
    const auto* date = Parameter<std::string>(2);
    backupDateLabel->SetText(date && !date->empty() ? L::Get("Backed up: ") + *date : std::string());
}

// ---- A picture

void ImageUploadPreviewView::Describe(Description<ImageUploadPreviewView>& type) {
    type.Extends<UIView>()
        .Field("imagePreview", &ImageUploadPreviewView::imagePreview)
        .Field("imageIcon", &ImageUploadPreviewView::imageIcon)
        .Field("selectButton", &ImageUploadPreviewView::selectButton)
        .Field("uploadButton", &ImageUploadPreviewView::uploadButton)
        .Field("loadingIndicator", &ImageUploadPreviewView::loadingIndicator)
        .Field("progressLabel", &ImageUploadPreviewView::progressLabel);
    type.Message("OnSelect", &ImageUploadPreviewView::OnSelect).Message("OnUpload", &ImageUploadPreviewView::OnUpload);
}

void ImageUploadPreviewView::ShowChoice() {
    if (largestPreview == vec2(0)) largestPreview = imagePreview->Size();
    for (const auto& shown : {imageIcon, selectButton}) shown->SetActive(true);
    for (const auto& hidden : {Handle(&imagePreview->Owner()), uploadButton, loadingIndicator})
        hidden->SetActive(false);
}

void ImageUploadPreviewView::ShowPicture(std::shared_ptr<Texture> picture) {
    for (const auto& hidden : {imageIcon, selectButton, loadingIndicator}) hidden->SetActive(false);
    for (const auto& shown : {Handle(&imagePreview->Owner()), uploadButton}) shown->SetActive(true);
    imagePreview->SetSize(largestPreview);
    imagePreview->SetTexture(std::move(picture));
    imagePreview->CorrectAspect();
}

void ImageUploadPreviewView::ShowProgress(const std::string& message) {
    for (const auto& hidden : {selectButton, uploadButton}) hidden->SetActive(false);
    progressLabel->SetText(message);
    loadingIndicator->SetActive(true);
}

}  // namespace UserSupport
