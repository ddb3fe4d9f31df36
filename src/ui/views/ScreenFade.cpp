#include "ui/views/ScreenFade.h"

#include "engine/app/Screen.h"
#include "engine/scene/SceneObject.h"
#include "ui/SafeArea.h"

void ScreenFade::Created() {
    object = &SceneObject::Create("FadeObject", &Owner());
    camera = &object->Add<Camera>();
    camera->orthographicSize = 1;
    camera->clear = Camera::Clear::Depth;
    quad = &SceneObject::Create("quad", object.Get()).Add<ColorQuad>();
    object->SetActive(false);
}

void ScreenFade::SetAlpha(float newAlpha, bool staysAtZero) {
    alpha = newAlpha;
    if (alpha > 0) quad->SetColor(color.WithAlpha(alpha));
    object->SetActive(alpha > 0 || staysAtZero);
}

void ScreenFade::SetColor(Color newColor) {
    color = newColor;
    if (alpha > 0) quad->SetColor(color.WithAlpha(alpha));
}

void ScreenFade::SetLayer(int layer) {
    camera->cullingMask = std::uint64_t{1} << layer;
    camera->depth = static_cast<float>(layer);
    quad->Owner().SetLayer(layer);
}

void ScreenFade::FitScreen() {
    if (Screen::Height() > 0)
        quad->SetSize(vec2(2 * static_cast<float>(Screen::Width()) / static_cast<float>(Screen::Height()), 2) *
                      GetWindowInScreens());
}
