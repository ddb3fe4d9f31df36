#include "presentation/BuildNumberView.h"

#include "engine/assets/Resources.h"
#include "platform/SystemInfo.h"
#include "ui/UIViewManager.h"

void BuildNumberView::Describe(Description<BuildNumberView>& type) {
    type.Extends<UIView>().Field("buildNumber", &BuildNumberView::buildNumber);
}

BuildNumberView& BuildNumberView::Create() { return Resources::Clone(PrefabPath).Need<BuildNumberView>(); }

void BuildNumberView::Started() {
    SceneObject::Create("BuildNumber").Add<UIViewLayer>().Initialize(UIViewManager::Instance(), *this, layer);
    const DeviceFacts& facts = SystemInfoHelper::Facts();
    buildNumber->SetText(fmt::format("{}-{}", facts.versionName, facts.versionCode));
}
