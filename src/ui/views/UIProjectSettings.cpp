#include "ui/UIProjectSettings.h"

#include "engine/assets/Resources.h"

void UIProjectSettings::Describe(Description<UIProjectSettings>& type) {
    type.Extends<Asset>()
        .Field("defaultAtlas", &UIProjectSettings::defaultAtlas)
        .Field("defaultFont", &UIProjectSettings::defaultFont)
        .Field("defaultLayerAnimation", &UIProjectSettings::defaultLayerAnimation)
        .Field("tintColor", &UIProjectSettings::tintColor)
        .Field("view", &UIProjectSettings::views);
}

std::shared_ptr<UIProjectSettings> UIProjectSettings::Get() {
    return Resources::Load<UIProjectSettings>("UI/Settings");
}

std::string UIProjectSettings::FindTemplate(const TypeInfo& type) const {
    for (const ViewInfo& view : views) {
        if (view.type == type.name || view.type == type.fullName) return view.path;
    }
    return {};
}
