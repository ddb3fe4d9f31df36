#include "ui/UIModifiers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "engine/scene/SceneObject.h"

namespace {

// Where a value lies between two others, from 0 to 1.
float Share(float value, float low, float high) {
    return high > low ? std::clamp((value - low) / (high - low), 0.0f, 1.0f) : 0;
}

}  // namespace

void UIShadowModifier::Describe(Description<UIShadowModifier>& type) {
    type.Extends<UIWidgetModifier>()
        .Field("shadow", &UIShadowModifier::shadow)
        .Field("stroke", &UIShadowModifier::stroke)
        .Field("strokeColor", &UIShadowModifier::strokeColor)
        .Field("shadowColor", &UIShadowModifier::shadowColor);
}

void UIShadowModifier::Modify(MeshData& data) {
    const vec3 scale = Owner().LocalScale();
    if (scale.x == 0 || scale.y == 0 || data.IsEmpty()) return;
    data.AddTrisAutomatically();  // so that the copies come below them
    data.AddEffects({.hasShadow = !AlmostEqual(shadow, vec2(0)),
                     .hasOutline = std::abs(stroke) > 1e-5f,
                     .shadow = {shadow.x, -shadow.y},
                     .outline = vec2(stroke),
                     .shadowColor = shadowColor,
                     .outlineColor = strokeColor});
}

void UIFillModifier::Describe(Description<UIFillModifier>& type) {
    type.Extends<UIWidgetModifier>()
        .Field("fillAmount", &UIFillModifier::fillAmount)
        .Field("fillAmountVertical", &UIFillModifier::fillAmountVertical);
}

void UIFillModifier::Modify(MeshData& data) {
    const auto [low, high] = data.GetMinMax();
    const vec2 end = glm::mix(low, high, vec2(fillAmount, fillAmountVertical));
    // Moves two corners of a quad towards their neighbours, as far as `end`, and cuts the picture accordingly.
    const auto cut = [&](std::size_t quad, int axis, std::array<std::size_t, 2> near, std::array<std::size_t, 2> far) {
        const float from = data.verts[quad + near[0]][axis], to = data.verts[quad + far[0]][axis];
        if (to <= end[axis]) return;
        const float share = Share(end[axis], from, to);
        for (std::size_t i = 0; i < 2; ++i) {
            const std::size_t fixed = quad + near[i], moved = quad + far[i];
            data.verts[moved] = glm::mix(data.verts[fixed], data.verts[moved], share);
            data.uvs[moved] = glm::mix(data.uvs[fixed], data.uvs[moved], share);
        }
    };
    enum : std::size_t { UpperRight, LowerRight, LowerLeft, UpperLeft };
    for (std::size_t quad = 0; quad + 3 < data.verts.size(); quad += 4) {
        cut(quad, 0, {UpperLeft, LowerLeft}, {UpperRight, LowerRight});
        cut(quad, 1, {LowerLeft, LowerRight}, {UpperLeft, UpperRight});
    }
}

void UICurveModifier::Describe(Description<UICurveModifier>& type) {
    type.Extends<UIWidgetModifier>().Field("height", &UICurveModifier::height).Field("width", &UICurveModifier::width);
}

void UICurveModifier::Modify(MeshData& data) {
    const auto [low, high] = data.GetMinMax();
    const float span = width > 1e-5f ? width : high.x - low.x, start = (low.x + high.x - span) / 2;
    if (span <= 0) return;
    for (vec3& vertex : data.verts)
        vertex.y += std::sin((vertex.x - start) / span * std::numbers::pi_v<float>) * height;
}

void UIDissolveModifier::Describe(Description<UIDissolveModifier>& type) {
    type.Extends<UIWidgetModifier>()
        .Field("progress", &UIDissolveModifier::progress)
        .Field("dissolveWidth", &UIDissolveModifier::dissolveWidth);
}

void UIDissolveModifier::Modify(MeshData& data) {
    const auto [low, high] = data.GetMinMax();
    const float edge = progress * (high.x - low.x);
    for (std::size_t i = 0; i < data.colors.size(); ++i)
        data.colors[i].a *= Share(data.verts[i].x, edge, edge + std::max(dissolveWidth, 1e-5f));
}

void UITaperModifier::Describe(Description<UITaperModifier>& type) {
    type.Extends<UIWidgetModifier>().Field("height", &UITaperModifier::height);
}

void UITaperModifier::Modify(MeshData& data) { data.TaperDownwards(height); }

void UIGradient::Describe(Description<UIGradient>& type) {
    type.Extends<UIWidgetModifier>()
        .Field("color1", &UIGradient::color1)
        .Field("color2", &UIGradient::color2)
        .Field("direction", &UIGradient::direction);
}

void UIGradient::Modify(MeshData& data) {
    const auto [low, high] = data.GetMinMax();
    for (std::size_t i = 0; i < data.colors.size(); ++i) {
        const vec3 vertex = data.verts[i];
        const Color own = direction == GradientDirection::Vertical
                              ? Lerp(color2, color1, Share(vertex.y, low.y, high.y))
                              : Lerp(color1, color2, Share(vertex.x, low.x, high.x));
        data.colors[i] = own.WithAlpha(own.a * data.colors[i].a);
    }
}

void UITextureCoordRectangle::Describe(Description<UITextureCoordRectangle>& type) {
    type.Extends<UIWidgetModifier>()
        .Field("startCoord", &UITextureCoordRectangle::startCoord)
        .Field("endCoord", &UITextureCoordRectangle::endCoord);
}

void UITextureCoordRectangle::Modify(MeshData& data) {
    if (data.uvs.empty()) return;
    const auto [low, high] = data.GetMinMax();
    vec2 uvLow = data.uvs[0], uvHigh = data.uvs[0];
    for (const vec2 uv : data.uvs) uvLow = glm::min(uvLow, uv), uvHigh = glm::max(uvHigh, uv);
    const vec2 start = glm::mix(uvLow, uvHigh, startCoord), end = glm::mix(uvLow, uvHigh, endCoord);
    for (std::size_t i = 0; i < data.uvs.size(); ++i) {
        data.uvs[i] =
            glm::mix(start, end, vec2(Share(data.verts[i].x, low.x, high.x), Share(data.verts[i].y, low.y, high.y)));
    }
}
