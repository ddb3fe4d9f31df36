#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/assets/Asset.h"
#include "ui/UIAtlas.h"
#include "ui/UIFont.h"
#include "ui/UIView.h"

// The settings of the screens: what is taken where a template says nothing, and where the template of each view lies.
class UIProjectSettings : public Asset {
public:
    struct ViewInfo {
        static void Describe(auto& type) { type.Field("type", &ViewInfo::type).Field("template", &ViewInfo::path); }
        std::string type;  // the view's class
        std::string path;  // its template
    };

    static void Describe(Description<UIProjectSettings>& type);

    // "UI/Settings"; null when it is missing.
    static std::shared_ptr<UIProjectSettings> Get();
    // The template of a view's class; empty when none is registered.
    std::string FindTemplate(const TypeInfo& type) const;

    std::shared_ptr<UIAtlas> defaultAtlas;
    std::shared_ptr<UIFont> defaultFont;
    std::shared_ptr<UIViewLayerAnimation> defaultLayerAnimation;
    Color tintColor = Color::white;  // of what carries a tinter
    std::vector<ViewInfo> views;
};
