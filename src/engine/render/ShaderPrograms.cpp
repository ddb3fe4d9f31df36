#include "engine/render/ShaderPrograms.h"

#include "base/Errors.h"
#include "base/Log.h"

namespace {

GLuint Compile(GLenum kind, const std::string& source, std::string_view name) {
    const GLuint shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) {
        char reason[1024] = "";
        glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
        Fail("shader '{}': {}", name, reason);
    }
    return shader;
}

Program Link(const ShaderSource& source, bool isTinted) {
    Program program;
    program.id = glCreateProgram();
    program.blend = source.blend;
    const GLuint vertex = Compile(GL_VERTEX_SHADER, vertexShader, source.name);
    const GLuint fragment = Compile(GL_FRAGMENT_SHADER,
                                    std::string(fragmentShaderStart)
                                        .append(isTinted ? tintedShader : untintedShader)
                                        .append(fragmentShaderColor)
                                        .append(source.color)
                                        .append(fragmentShaderEnd),
                                    source.name);
    glAttachShader(program.id, vertex);
    glAttachShader(program.id, fragment);
    glLinkProgram(program.id);
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    program.toClip = glGetUniformLocation(program.id, "toClip");
    program.textureOffset = glGetUniformLocation(program.id, "textureOffset");
    program.tintColor = glGetUniformLocation(program.id, "tintColor");
    program.tintAmount = glGetUniformLocation(program.id, "tintAmount");
    program.color = glGetUniformLocation(program.id, "color");
    program.emission = glGetUniformLocation(program.id, "emission");
    return program;
}

}  // namespace

ShaderPrograms::~ShaderPrograms() {
    for (const auto* known : {&programs, &tintedPrograms}) {
        for (const auto& [name, program] : *known) glDeleteProgram(program.id);
    }
}

const Program& ShaderPrograms::Find(const std::string& shader, bool isTinted) {
    auto& known = isTinted ? tintedPrograms : programs;
    const auto found = known.find(shader);
    if (found != known.end()) return found->second;
    for (const ShaderSource& source : shaderSources) {
        if (source.name == shader) return known.emplace(shader, Link(source, isTinted)).first->second;
    }
    Log::Warning("there is no shader '{}'", shader);
    const Program fallback = Find(std::string(shaderSources[0].name), isTinted);
    return known.emplace(shader, fallback).first->second;
}
