#pragma once

#include "cloud/client/VantrelCloud.h"
#include "engine/app/Screen.h"
#include "engine/render/Overlay.h"
#include "engine/scene/SceneObject.h"

// For developers: says in red which backend the game asks in place of the usual one.
class CloudUrlGui final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    static void Create() {
        const std::string url = PersistableCloudUrl::Storage().Load().cloudUrl;
        if (!url.empty()) SceneObject::Create("CloudUrl").Add<CloudUrlGui>().text = "Current cloud url: " + url;
    }

protected:
    void Gui() override {
        const float width = static_cast<float>(Screen::Width()), height = static_cast<float>(Screen::Height());
        const Rect area{0.05f * width, 10 + 0.2f * height, 0.9f * width, 40};
        Overlay::Box(area, {0.2f, 0.2f, 0.2f, 0.5f});
        Overlay::Label(area, text, {1, 0, 0, 1});
    }

private:
    std::string text;
};
