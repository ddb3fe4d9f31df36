#pragma once

#include "engine/render/Camera.h"
#include "runtime/Routine.h"
#include "ui/ColorQuad.h"

// The colour in front of all views, drawn by a camera of its own.
class ScreenFade final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    float Alpha() const { return alpha; }
    // At 0 the fade disappears, unless `staysAtZero`: then it keeps filling the screen in its last colour, which is
    // needed while no view does.
    void SetAlpha(float alpha, bool staysAtZero);
    void SetColor(Color color);
    void SetLayer(int layer);  // above all views
    void FitScreen();

protected:
    void Created() override;

private:
    Handle<SceneObject> object;
    Handle<Camera> camera;
    Handle<ColorQuad> quad;
    Color color = Color::black;
    float alpha = 0;
};
