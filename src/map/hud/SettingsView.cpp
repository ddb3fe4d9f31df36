#include "map/hud/SettingsView.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "levels/LevelDatabaseCollection.h"
#include "platform/Configuration.h"
#include "platform/SystemInfo.h"
#include "ui/UIButton.h"

namespace {

// That of the main map; a downloaded one with the end of its address.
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
        .Field("versionLabel", &SettingsView::versionLabel)
        .Field("levelDatabaseLabel", &SettingsView::levelDatabaseLabel)
        .Field("configVersionLabel", &SettingsView::configVersionLabel)
        .Message("ButtonCloseClicked", &SettingsView::ButtonCloseClicked);
}

void SettingsView::ViewLoad(const ViewParameters&) {
    if (!ManagerRepository::Has<IConfigurationManager>()) return;
    versionLabel->SetText(
        fmt::format("Version {}-{}", SystemInfoHelper::BundleShortVersion(), SystemInfoHelper::BundleVersion()));
    configVersionLabel->SetText(
        fmt::format("Config v{}", ManagerRepository::Get<IConfigurationManager>()->GetVersion()));
    levelDatabaseLabel->SetText(DescribeLevelDatabase());
}
