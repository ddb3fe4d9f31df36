#pragma once

#include "base/Color.h"
#include "engine/render/MeshRenderer.h"

// A plain coloured rectangle, below or above everything else of its layer: the darkening behind a dialog, a fade.
class ColorQuad : public Component {
public:
    static void Describe(Description<ColorQuad>& type);

    void SetSize(vec2 size);
    void SetColor(Color color);
    Color GetColor() const { return color; }

protected:
    void Created() override;

private:
    void Apply();

    vec2 size{1};
    Color color = Color::clear;
    std::shared_ptr<Mesh> mesh;
};
