#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/assets/Asset.h"
#include "ui/UIAtlas.h"
#include "ui/UIFont.h"
#include "ui/UIView.h"

// What the screens take where a template says nothing.
class UIProjectSettings : public Asset {
public:
    static void Describe(Description<UIProjectSettings>& type);

    // "UI/Settings"; null when it is missing.
    static std::shared_ptr<UIProjectSettings> Get();

    std::shared_ptr<UIAtlas> defaultAtlas;
    std::shared_ptr<UIFont> defaultFont;
    std::shared_ptr<UIViewLayerAnimation> defaultLayerAnimation;
    Color tintColor = Color::white;  // for widgets with a tinter
};
