#pragma once

#include <GLES3/gl3.h>

#include <string>
#include <unordered_map>

#include "engine/render/Shaders.h"

// A shader on the graphics card, and the places of what each material sets.
struct Program {
    GLuint id = 0;
    GLint toClip = -1, textureOffset = -1, tintColor = -1, tintAmount = -1, color = -1, emission = -1;
    Blend blend = Blend::Alpha;
};

// Those that materials have asked for, made when they are needed first.
class ShaderPrograms {
public:
    ~ShaderPrograms();
    // Gives the shader with this name. There is a second version of each for materials with a tint, so that the others
    // needn't pay for it at each pixel.
    const Program& Find(const std::string& shader, bool isTinted);

private:
    std::unordered_map<std::string, Program> programs, tintedPrograms;
};
