// The shaders that materials name, and how each lays its colour over the picture.
#pragma once

#include <array>
#include <string_view>

enum class Blend { Alpha, Premultiplied, Additive, Multiply, Screen, Light };

struct ShaderSource {
    std::string_view name;
    Blend blend;
    std::string_view color;  // the body of `vec4 Color()`, from texel, vertexColor and the material's values
};

inline constexpr std::string_view tinted = "vec4 c = texel * vertexColor; return vec4(Tint(c.rgb), c.a);";
// For ways of blending that don't ask for the opacity themselves.
inline constexpr std::string_view tintedPremultiplied =
    "vec4 c = texel * vertexColor; return vec4(Tint(c.rgb) * c.a, c.a);";

inline constexpr std::array shaderSources{
    ShaderSource{"Unlit/Transparent Colored", Blend::Alpha, tinted},
    ShaderSource{"Unlit/Premultiplied Colored", Blend::Premultiplied,
                 "return texel * vec4(vertexColor.rgb * vertexColor.a, vertexColor.a);"},
    ShaderSource{"Unlit/Font", Blend::Alpha, "return vec4(vertexColor.rgb, vertexColor.a * texel.a);"},
    ShaderSource{"Unlit/Additive", Blend::Additive, tinted},
    ShaderSource{"Unlit/Multiply", Blend::Multiply, tintedPremultiplied},
    ShaderSource{"Unlit/Screen", Blend::Screen, tintedPremultiplied},
    ShaderSource{"VertexLit", Blend::Alpha,
                 "return vec4(clamp(color.rgb * 0.5 + emission.rgb, 0.0, 1.0), color.a) * texel;"},
    // Lays the light buffer over the picture: white leaves it as it is, grey darkens it.
    ShaderSource{"MaskOverlay", Blend::Light, "return texel;"},
    ShaderSource{"MaskOverlay_OverlayBlob", Blend::Alpha, "return texel * vertexColor;"},
};

inline constexpr const char* vertexShader = R"(#version 300 es
uniform mat4 toClip;
uniform vec2 textureOffset;
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 vertexColorIn;
out vec2 textureAt;
out vec4 vertexColor;
void main() {
    gl_Position = toClip * vec4(position, 1.0);
    gl_Position.z *= 0.999;  // what lies exactly on the near plane is still seen
    textureAt = uv + textureOffset;
    vertexColor = vertexColorIn;
})";

inline constexpr const char* fragmentShaderStart = R"(#version 300 es
precision highp float;
uniform sampler2D picture;
uniform vec4 color, emission;
in vec2 textureAt;
in vec4 vertexColor;
out vec4 result;
)";
inline constexpr const char* tintedShader = R"(uniform vec4 tintColor;
uniform float tintAmount;
vec3 Tint(vec3 plain) { return mix(plain, tintColor.rgb, tintAmount); }
)";
inline constexpr const char* untintedShader = "vec3 Tint(vec3 plain) { return plain; }\n";
inline constexpr const char* fragmentShaderColor = "vec4 Color(vec4 texel) { ";
inline constexpr const char* fragmentShaderEnd = R"( }
void main() { result = Color(texture(picture, textureAt)); }
)";
