#include "presentation/BuildNumberView.h"

#include "base/Errors.h"
#include "engine/assets/Resources.h"
#include "platform/SystemInfo.h"
#include "ui/UIViewManager.h"

void BuildNumberView::Describe(Description<BuildNumberView>& type) {
    type.Extends<UIView>().Field("buildNumber", &BuildNumberView::buildNumber);
}

BuildNumberView& BuildNumberView::Create() {
    const SceneObject* original = Resources::LoadTemplate(PrefabPath);
    if (!original) Fail("there is no template {}", PrefabPath);
    return SceneObject::Clone(*original).Need<BuildNumberView>();
}

void BuildNumberView::Started() {
    SceneObject::Create("BuildNumber").Add<UIViewLayer>().Initialize(UIViewManager::Instance(), *this, layer);
    const DeviceFacts& facts = SystemInfoHelper::Facts();
    buildNumber->SetText(fmt::format("{}-{}", facts.versionName, facts.versionCode));
}
