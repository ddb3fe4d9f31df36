#include "ui/ShowTemplate.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "ui/UIElement.h"
#include "ui/UIViewManager.h"

bool ShowTemplate(const std::string& path, std::function<std::string(const std::string&)> localize,
                  ViewParameters parameters) {
    SceneObject* original = Resources::LoadTemplate(path);
    if (!original) return false;
    auto& camera = SceneObject::Create("Camera").Add<Camera>();
    camera.clear = Camera::Clear::Color;
    camera.background = {0.5f, 0.83f, 1, 1};
    UIViewManager& manager = UIViewManager::CreateInstance(std::move(localize));
    if (const UIView* view = original->Get<UIView>()) {
        camera.cullingMask = 1;  // the view has a camera and a layer of its own
        manager.ShowViewFromPrefab(*view, std::move(parameters));
        return true;
    }
    SceneObject& shown = SceneObject::Clone(*original);
    Scene::Current().layout.SubscribeForever([camera = Handle<Camera>(&camera), shown = Handle<SceneObject>(&shown)] {
        if (!camera || !shown) return;
        camera->orthographicSize = 480 * std::max(1.0f, 2.0f / 3 / camera->Aspect());
        UIElement* element = shown->Get<UIElement>();
        if (element) element->SetSize(2 * camera->orthographicSize * vec2(camera->Aspect(), 1));
    });
    return true;
}
