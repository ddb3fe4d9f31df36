#include "map/hud/SettingsView.h"

#include <algorithm>

#include "accounts/MyAccount.h"
#include "accounts/Portraits.h"
#include "boot/ManagerRepository.h"
#include "levels/LevelDatabaseCollection.h"
#include "map/FlowFactory.h"
#include "map/NotificationManager.h"
#include "platform/Configuration.h"
#include "platform/L.h"
#include "platform/LegalPages.h"
#include "platform/SystemInfo.h"
#include "runtime/FiberCtrl.h"
#include "runtime/UrlHelper.h"
#include "support/UserSupport.h"
#include "ui/AnimatedButton.h"

namespace {

// Describes the level database of the main map. For a downloaded one this contains the end of its address.
std::string DescribeLevelDatabase() {
    const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase("Main");
    const std::string file = database ? database->AssetBundleFilenameForAnalytics() : "";
    if (file.empty()) return "Default Database";
    const std::string& url = database->AssetBundleURL();
    return fmt::format("{} ({})", file, url.substr(std::min(url.rfind('/'), url.size())));
}

}  // namespace

void SettingsView::Describe(Description<SettingsView>& type) {
    type.Extends<UIView>()
        .Field("rows", &SettingsView::rows)
        .Field("frame", &SettingsView::frame)
        .Field("notificationToggleButton", &SettingsView::notificationToggleButton)
        .Field("accountRow", &SettingsView::accountRow)
        .Field("accountFace", &SettingsView::accountFace)
        .Field("accountName", &SettingsView::accountName)
        .Field("accountButton", &SettingsView::accountButton)
        .Field("doorsRow", &SettingsView::doorsRow)
        .Field("helpButton", &SettingsView::helpButton)
        .Field("startScreenButton", &SettingsView::startScreenButton)
        .Field("linksRow", &SettingsView::linksRow)
        .Field("termsLink", &SettingsView::termsLink)
        .Field("privacyLink", &SettingsView::privacyLink)
        .Field("details", &SettingsView::details)
        .Field("versionLabel", &SettingsView::versionLabel)
        .Field("levelDatabaseLabel", &SettingsView::levelDatabaseLabel)
        .Field("configVersionLabel", &SettingsView::configVersionLabel);
    type.Message("ButtonCloseClicked", &UIView::CloseWith<0>)
        .Message("CancelNotificationsClicked", &SettingsView::CancelNotificationsClicked)
        .Message("AccountClicked", &SettingsView::AccountClicked)
        .Message("ToStartScreen", &SettingsView::ToStartScreen)
        .Message("OnHelp", &SettingsView::OnHelp)
        .Message("OnInformation", &SettingsView::OnInformation)
        .Message("OnPrivacy", &SettingsView::OnPrivacy)
        .Message("ShowDetails", &SettingsView::ShowDetails);
}

void SettingsView::ViewLoad(const ViewParameters&) {
    if (!ManagerRepository::Has<IConfigurationManager>()) return;
    versionLabel->SetText(
        fmt::format("Version {}-{}", SystemInfoHelper::BundleShortVersion(), SystemInfoHelper::BundleVersion()));
    configVersionLabel->SetText(
        fmt::format("Config v{}", ManagerRepository::Get<IConfigurationManager>()->GetVersion()));
    levelDatabaseLabel->SetText(DescribeLevelDatabase());
}

void SettingsView::ViewWillAppear() {
    details->SetActive(false);
    account = ManagerRepository::Find<IAccount>();
    if (account) {
        const auto update = [this](auto&&...) { UpdateUI(); };
        accountChanges.push_back(account->loggedIn.Subscribe(update));
        accountChanges.push_back(account->userChanged.Subscribe(update));
    }
    UpdateUI();
}

void SettingsView::UpdateUI() {
    const auto notifications = ManagerRepository::Find<NotificationManager>();
    notificationToggleButton->Owner().SetActive(notifications && notifications->CanNotify());
    if (auto* toggle = notificationToggleButton->GetInstance<ButtonToggle>(); toggle && notifications) {
        const bool areBlocked = notifications->LocalNotificationsBlocked();
        toggle->SetIsOn(!areBlocked);
        toggle->SetTitle(L::Get(areBlocked ? "Notifications Disabled" : "Notifications Enabled"));
    }
    const bool isLoggedIn = account && account->IsUserLoggedIn();
    accountRow->SetActive(isLoggedIn || (account && Authentication::IsOffered(*account)));
    accountFace->GetInstance<FacebookPortraitWithProgress>()->ShowSelf();
    const std::string name = isLoggedIn ? account->GetDisplayName() : "";
    accountName->SetText(!isLoggedIn ? L::Get("Play with your friends") : name.empty() ? L::Get("You") : name);
    accountButton->GetInstance<ButtonWithTitle>()->SetTitle(L::Get(isLoggedIn ? "Account" : "Log In"));
    ShowDoors();
    const auto pages = ManagerRepository::Find<LegalPages>();
    termsLink->SetActive(pages && !pages->Terms().empty());
    privacyLink->SetActive(pages && !pages->Privacy().empty());
    linksRow->SetActive(termsLink->IsActiveSelf() || privacyLink->IsActiveSelf());
    Arrange();
}

// Places the buttons side by side. The help desk needs a server, so without one its button is missing.
void SettingsView::ShowDoors() {
    const bool canWrite = ManagerRepository::Has<UserSupport::IUserSupportViewControllerFactory>() && account &&
                          account->HasValidCloudDevice();
    const bool canLeave = ManagerRepository::Has<IFlowFactory>();
    const float height = GetElementSize(helpButton->Owner()).y, place = canWrite && canLeave ? 112 : 0;
    for (const auto& [button, isThere, x] :
         {std::tuple(helpButton, canWrite, -place), std::tuple(startScreenButton, canLeave, place)}) {
        button->Owner().SetActive(isThere);
        auto& element = button->Owner().Need<UIElement>();
        element.SetSizeAndDoLayout({place > 0 ? 216 : 300, height});
        element.SetLocalPosition({x, 0});
    }
    doorsRow->SetActive(canWrite || canLeave);
}

// Places the visible rows, and makes the frame as high as they need.
void SettingsView::Arrange() {
    constexpr float spacing = 12, border = 140;
    float height = -spacing;
    for (const auto& row : rows) {
        if (row->Owner().IsActiveSelf()) height += row->Size().y + spacing;
    }
    frame->SetSizeAndDoLayout({frame->Size().x, height + border});
    float top = height / 2 - 8;  // the ribbon takes more than the lower edge
    for (const auto& row : rows) {
        if (!row->Owner().IsActiveSelf()) continue;
        row->SetLocalPosition({0, top - row->Size().y / 2});
        top -= row->Size().y + spacing;
    }
}

void SettingsView::CancelNotificationsClicked() {
    const auto notifications = ManagerRepository::Get<NotificationManager>();
    notifications->SetLocalNotificationsBlocked(!notifications->LocalNotificationsBlocked());
    UpdateUI();
}

void SettingsView::AccountClicked() {
    if (account->IsUserLoggedIn())
        ManagerRepository::Get<AccountViewControllerFactory>()->CreateAccountViewController()->Initialize();
    else
        FiberCtrl::Pool().Run(Authentication::Run({}));
}

void SettingsView::ToStartScreen() {
    Flow::Start(ManagerRepository::Get<IFlowFactory>()->CreateBootFlow());
    Close(0);
}

void SettingsView::OnHelp() {
    ManagerRepository::Get<UserSupport::IUserSupportViewControllerFactory>()
        ->CreateConversationViewController()
        ->ShowView();
}

void SettingsView::OnInformation() { URLHelper::OpenWebAddress(ManagerRepository::Get<LegalPages>()->Terms()); }
void SettingsView::OnPrivacy() { URLHelper::OpenWebAddress(ManagerRepository::Get<LegalPages>()->Privacy()); }
void SettingsView::ShowDetails() {
    details->SetActive(!details->IsActiveSelf());
    Arrange();
}
