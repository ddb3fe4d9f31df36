#include "ui/UIProjectSettings.h"

#include "engine/assets/Resources.h"

void UIProjectSettings::Describe(Description<UIProjectSettings>& type) {
    type.Extends<Asset>()
        .Field("defaultAtlas", &UIProjectSettings::defaultAtlas)
        .Field("defaultFont", &UIProjectSettings::defaultFont)
        .Field("defaultLayerAnimation", &UIProjectSettings::defaultLayerAnimation)
        .Field("tintColor", &UIProjectSettings::tintColor);
}

std::shared_ptr<UIProjectSettings> UIProjectSettings::Get() {
    return Resources::Load<UIProjectSettings>("UI/Settings");
}
