#include "engine/render/Renderer.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstring>

#include "base/Lists.h"
#include "engine/app/Screen.h"
#include "engine/render/ClipArea.h"
#include "engine/render/GpuTextures.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Overlay.h"
#include "engine/render/ShaderPrograms.h"
#include "engine/scene/Scene.h"

namespace {

Renderer* currentRenderer = nullptr;

struct Vertex {
    vec3 position;
    vec2 uv;
    std::array<std::uint8_t, 4> color;
};

std::array<std::uint8_t, 4> Pack(const Color& color) {
    const auto toByte = [](float channel) {
        return static_cast<std::uint8_t>(std::clamp(channel, 0.0f, 1.0f) * 255 + 0.5f);
    };
    return {toByte(color.r), toByte(color.g), toByte(color.b), toByte(color.a)};
}

// A list that is filled anew all the time, without clearing what is overwritten anyway.
template <class T>
class Refilled {
public:
    std::size_t Size() const { return size; }
    const T* Data() const { return room.get(); }
    GLsizeiptr Bytes() const { return static_cast<GLsizeiptr>(size * sizeof(T)); }
    void Clear() { size = 0; }
    // Makes room for `count` more elements and returns where to write them. Add then tells how many were written.
    T* End(std::size_t count) {
        if (size + count > capacity) {
            capacity = 2 * (size + count);
            auto larger = std::make_unique_for_overwrite<T[]>(capacity);
            std::copy_n(room.get(), size, larger.get());
            room = std::move(larger);
        }
        return room.get() + size;
    }
    void Add(std::size_t count) { size += count; }

private:
    std::unique_ptr<T[]> room;
    std::size_t size = 0, capacity = 0;
};

void SetBlend(Blend blend) {
    switch (blend) {
        case Blend::Alpha:
            return glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        case Blend::Premultiplied:
            return glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        case Blend::Additive:
            return glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
        case Blend::Multiply:
            return glBlendFuncSeparate(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
        case Blend::Screen:
            return glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_COLOR, GL_ZERO, GL_ONE);
        case Blend::Light:
            return glBlendFuncSeparate(GL_ZERO, GL_SRC_COLOR, GL_ZERO, GL_ONE);
    }
}

void LimitTo(const Rect& pixels) {
    const vec2 low = glm::round(vec2(pixels.x, pixels.y)), size = glm::round(vec2(pixels.Right(), pixels.Top())) - low;
    glScissor(static_cast<GLint>(low.x), static_cast<GLint>(low.y), static_cast<GLsizei>(size.x),
              static_cast<GLsizei>(size.y));
}

void SetColor(GLint place, const Material& material, const char* name, Color fallback) {
    if (place < 0) return;
    const auto found = material.colors.find(name);
    const Color value = found == material.colors.end() ? fallback : found->second;
    glUniform4f(place, value.r, value.g, value.b, value.a);
}

std::shared_ptr<Texture> ReadPixels(int left, int width, int height) {
    std::vector<std::uint8_t> pixels(static_cast<std::size_t>(4 * width) * static_cast<std::size_t>(height));
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(left, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    auto picture = std::make_shared<Texture>();
    picture->SetPixels(width, height, std::move(pixels));
    return picture;
}

// Whether a visible triangle of the mesh covers a point, at any depth.
bool Covers(const Mesh& mesh, std::size_t submesh, const mat4& toWorld, vec2 point) {
    const auto side = [](vec2 a, vec2 b, vec2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); };
    const auto& indices = mesh.submeshes[submesh];
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        std::array<vec2, 3> corners;
        bool isSeen = mesh.colors.empty();
        for (std::size_t k = 0; k < 3; ++k) {
            const auto index = indices[i + k];
            if (index >= mesh.vertices.size()) return false;
            corners[k] = vec2(toWorld * vec4(mesh.vertices[index], 1));
            isSeen |= index >= mesh.colors.size() || mesh.colors[index].a > 0;
        }
        const float a = side(corners[0], corners[1], point), b = side(corners[1], corners[2], point),
                    c = side(corners[2], corners[0], point);
        const bool hasArea = a + b + c != 0;
        if (isSeen && hasArea && ((a >= 0 && b >= 0 && c >= 0) || (a <= 0 && b <= 0 && c <= 0))) return true;
    }
    return false;
}

}  // namespace

struct Renderer::Item {
    const Mesh* mesh;
    const SceneObject* owner;
    const Material* material;
    const ClipArea* clip;
    std::size_t submesh;
    int queue;
    float z;
};

struct Renderer::Gl {
    ShaderPrograms programs;
    GLuint vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    Refilled<Vertex> vertices;
    Refilled<std::uint32_t> indices;
    // What is drawn at once: all indices from the end of the batch before up to this one's.
    struct Batch {
        const Material* material;
        std::size_t end;
        Rect visible;  // in pixels
    };
    std::vector<Batch> batches;

    // One frame may still be painted while the next one is made. Where no screen holds us back, the driver would
    // otherwise keep dozens of them, with hundreds of megabytes.
    GLsync frameBefore = nullptr;
    void WaitForOlderFrames() {
        const GLsync older = std::exchange(frameBefore, glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0));
        if (!older) return;
        constexpr GLuint64 nanoseconds = 1'000'000'000;
        glClientWaitSync(older, GL_SYNC_FLUSH_COMMANDS_BIT, nanoseconds);
        glDeleteSync(older);
    }
};

Renderer::Renderer(Color surroundings, bool paintsEachFrame)
    : gl(std::make_unique<Gl>()), surroundings(surroundings), paintsEachFrame(paintsEachFrame) {
    currentRenderer = this;
    GpuTextures::RendererCame();
    glGenVertexArrays(1, &gl->vertexArray);
    glGenBuffers(1, &gl->vertexBuffer);
    glGenBuffers(1, &gl->indexBuffer);
    glBindVertexArray(gl->vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, gl->vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, gl->indexBuffer);
    const auto place = [](std::size_t offset) { return reinterpret_cast<const void*>(offset); };
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), place(offsetof(Vertex, position)));
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), place(offsetof(Vertex, uv)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), place(offsetof(Vertex, color)));
    for (GLuint attribute = 0; attribute < 3; ++attribute) glEnableVertexAttribArray(attribute);
    glEnable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
}

Renderer::~Renderer() {
    glDeleteSync(gl->frameBefore);
    glDeleteBuffers(1, &gl->vertexBuffer);
    glDeleteBuffers(1, &gl->indexBuffer);
    glDeleteVertexArrays(1, &gl->vertexArray);
    GpuTextures::RendererGoes();
    currentRenderer = nullptr;
}

Renderer* Renderer::Current() { return currentRenderer; }
bool Renderer::PaintsEachFrame() { return currentRenderer && currentRenderer->paintsEachFrame; }

void Renderer::NextFrame() {
    Overlay::NextFrame();
    isDue = true;
    if (paintsEachFrame) PaintWhatIsDue();
}

void Renderer::PaintWhatIsDue() {
    if (!std::exchange(isDue, false)) return;
    DrawFrame();
    Overlay::Draw(*this);
}

void Renderer::DrawFrame() {
    const auto start = std::chrono::steady_clock::now();
    statistics = {};
    gl->WaitForOlderFrames();
    GpuTextures::BeginFrame();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(surroundings.r, surroundings.g, surroundings.b, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    for (Camera* camera : Camera::All()) {
        const Handle<Camera> handle = camera;
        DrawCamera(*camera);
        if (handle && camera->drawn.HasListeners())
            Scene::Current().Guard([&] { camera->drawn.Raise(); }, "Camera::drawn");
    }
    GpuTextures::EndFrame();
    statistics.submissionSeconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Renderer::DrawCamera(Camera& camera) {
    glBindFramebuffer(GL_FRAMEBUFFER, camera.target ? GpuTextures::FrameBufferOf(*camera.target) : 0);
    const auto width = static_cast<float>(camera.target ? camera.target->Width() : Screen::Width());
    const auto height = static_cast<float>(camera.target ? camera.target->Height() : Screen::Height());
    const int margin = camera.target ? 0 : Screen::Margin();
    const bool isWhole = camera.viewport.x <= 0 && camera.viewport.Right() >= 1;
    const auto x = margin + static_cast<GLint>(std::nearbyint(camera.viewport.x * width)),
               y = static_cast<GLint>(std::nearbyint(camera.viewport.y * height));
    const auto right = margin + static_cast<GLint>(std::nearbyint(camera.viewport.Right() * width));
    const auto top = static_cast<GLint>(std::nearbyint(camera.viewport.Top() * height));
    target = Rect(static_cast<float>(x), static_cast<float>(y), static_cast<float>(std::max(0, right - x)),
                  static_cast<float>(std::max(0, top - y)));
    // A camera that fills the game's part of the window also draws into the margins beside it.
    const float beside = isWhole ? static_cast<float>(margin) : 0;
    limits = Rect(target.x - beside, target.y, target.width + 2 * beside, target.height);
    glViewport(static_cast<GLint>(limits.x), y, static_cast<GLsizei>(limits.width),
               static_cast<GLsizei>(limits.height));
    LimitTo(limits);
    glEnable(GL_SCISSOR_TEST);
    if (camera.clear == Camera::Clear::Color) {
        glClearColor(camera.background.r, camera.background.g, camera.background.b, camera.background.a);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    toClip = glm::scale(mat4(1), vec3(target.width / std::max(1.0f, limits.width), 1, 1)) * camera.Projection() *
             camera.View();

    CollectItems(camera);
    for (std::size_t i = 0; i < items.size(); ++i) {
        const Item& item = items[i];
        Append(*item.mesh, item.submesh, item.owner->ToWorld());
        const bool isLast = i + 1 == items.size();
        if (!isLast && items[i + 1].material == item.material && items[i + 1].clip == item.clip) continue;
        const Rect seen = item.clip ? item.clip->InViewport(camera) : Rect();
        gl->batches.push_back({item.material, gl->indices.Size(),
                               item.clip ? Rect(target.x + seen.x * target.width, target.y + seen.y * target.height,
                                                seen.width * target.width, seen.height * target.height)
                                         : limits});
    }
    Submit();
}

// Collects what the camera sees, in painting order.
void Renderer::CollectItems(const Camera& camera) {
    const auto isBefore = [](const Item& a, const Item& b) {
        return a.queue != b.queue ? a.queue < b.queue : a.z > b.z;
    };
    items.clear();
    bool isSorted = true;
    for (const MeshRenderer* renderer : MeshRenderer::All()) {
        const Mesh* mesh = renderer->mesh.get();
        if (!mesh || renderer->materials.empty()) continue;
        const SceneObject& owner = renderer->Owner();
        if (!(camera.cullingMask >> owner.Layer() & 1) || IsHidden(owner)) continue;
        const float z = owner.ToWorld()[3].z;
        for (std::size_t i = 0; i < mesh->submeshes.size(); ++i) {
            if (mesh->submeshes[i].empty()) continue;
            const Material* material = renderer->materials[std::min(i, renderer->materials.size() - 1)].get();
            if (!material) continue;
            items.push_back({mesh, &owner, material, renderer->Clip(), i, material->queue, z});
            if (isSorted && items.size() > 1) isSorted = !isBefore(items.back(), items[items.size() - 2]);
        }
    }
    if (!isSorted) std::ranges::stable_sort(items, isBefore);
}

std::vector<const SceneObject*> Renderer::WhatIsAt(vec2 pixels) {
    std::vector<const SceneObject*> found;
    for (const Camera* camera : Camera::All()) {
        if (camera->target) continue;
        const vec3 point = camera->ScreenToWorld(pixels);
        CollectItems(*camera);
        for (const Item& item : items) {
            if ((!item.clip || item.clip->Shows(point)) &&
                Covers(*item.mesh, item.submesh, item.owner->ToWorld(), point))
                found.push_back(item.owner);
        }
    }
    return found;
}

void Renderer::BeginPixels() {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    const int margin = Screen::Margin(), width = Screen::Width() + 2 * margin;
    glViewport(0, 0, width, Screen::Height());
    const float unit = 2 / static_cast<float>(width);
    toClip = glm::translate(mat4(1), vec3(unit * static_cast<float>(margin) - 1, -1, 0));
    toClip[0][0] = unit;
    toClip[1][1] = 2 / static_cast<float>(Screen::Height());
}

void Renderer::DrawNow(const Mesh& mesh, const Material& material, const mat4& toWorld) {
    for (std::size_t i = 0; i < mesh.submeshes.size(); ++i) Append(mesh, i, toWorld);
    gl->batches.push_back({&material, gl->indices.Size(), limits});
    Submit();
}

// The matrix comes as a copy: it would be read anew for each vertex if what is written could change it.
void Renderer::Append(const Mesh& mesh, std::size_t submesh, mat4 toWorld) {
    const auto first = static_cast<std::uint32_t>(gl->vertices.Size());
    const std::size_t count = mesh.vertices.size();
    Vertex* vertex = gl->vertices.End(count);
    const Color* last = &Color::white;  // many vertices in a row have the same
    auto color = Pack(*last);
    for (std::size_t i = 0; i < count; ++i, ++vertex) {
        vertex->position = vec3(toWorld * vec4(mesh.vertices[i], 1));
        vertex->uv = i < mesh.uvs.size() ? mesh.uvs[i] : vec2(0);
        const Color* own = i < mesh.colors.size() ? &mesh.colors[i] : &Color::white;
        if (std::memcmp(own, last, sizeof *own) != 0) color = Pack(*own);
        last = own;
        vertex->color = color;
    }
    gl->vertices.Add(count);

    const auto& indices = mesh.submeshes[submesh];
    std::uint32_t* const begin = gl->indices.End(indices.size());
    std::uint32_t* end = begin;
    for (const std::uint32_t index : indices) {
        *end = first + index;
        end += index < count;
    }
    gl->indices.Add(static_cast<std::size_t>(end - begin));
    ++statistics.meshes;
}

void Renderer::Submit() {
    glBufferData(GL_ARRAY_BUFFER, gl->vertices.Bytes(), gl->vertices.Data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, gl->indices.Bytes(), gl->indices.Data(), GL_STREAM_DRAW);
    std::size_t first = 0;
    for (const Gl::Batch& batch : gl->batches) {
        if (Use(*batch.material)) {
            LimitTo(batch.visible);
            glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.end - first), GL_UNSIGNED_INT,
                           reinterpret_cast<const void*>(first * sizeof(std::uint32_t)));
        }
        first = batch.end;
    }
    statistics.batches += static_cast<int>(gl->batches.size());
    statistics.triangles += static_cast<int>(gl->indices.Size() / 3);
    gl->vertices.Clear();
    gl->indices.Clear();
    gl->batches.clear();
    LimitTo(limits);
}

// Sets up the material for drawing. False while its texture isn't there yet.
bool Renderer::Use(const Material& material) {
    const Texture& texture = material.texture ? *material.texture : *Texture::White();
    if (!GpuTextures::Use(texture, !paintsEachFrame || !texture.WasLoadedAhead())) return false;
    const auto amount = material.numbers.find("_TintAmount");
    const float tint = amount == material.numbers.end() ? 0 : amount->second;
    const Program& program = gl->programs.Find(material.shader, tint != 0);
    glUseProgram(program.id);
    SetBlend(program.blend);
    glUniformMatrix4fv(program.toClip, 1, GL_FALSE, &toClip[0][0]);
    glUniform2f(program.textureOffset, material.textureOffset.x, material.textureOffset.y);
    SetColor(program.tintColor, material, "_TintColor", Color::white);
    SetColor(program.color, material, "_Color", Color::white);
    SetColor(program.emission, material, "_Emission", Color::black);
    if (program.tintAmount >= 0) glUniform1f(program.tintAmount, tint);
    return true;
}

bool Renderer::Prepare(const Texture& texture) { return !PaintsEachFrame() || GpuTextures::Use(texture, false); }

void Renderer::PrepareSoon(std::weak_ptr<const Texture> texture) {
    if (PaintsEachFrame()) GpuTextures::Expect(std::move(texture));
}

bool Renderer::IsReadingPictures() { return PaintsEachFrame() && !GpuTextures::HaveExpectedArrived(); }

void Renderer::Hide(SceneObject& tree) {
    if (currentRenderer) currentRenderer->hidden.emplace_back(&tree);
}
void Renderer::Unhide(const Handle<SceneObject>& tree) {
    if (currentRenderer) std::erase(currentRenderer->hidden, tree);
}
bool Renderer::IsHidden(const SceneObject& object) {
    if (!currentRenderer || currentRenderer->hidden.empty()) return false;
    const SceneObject* tree = &object;
    while (tree && !Contains(currentRenderer->hidden, tree, &Handle<SceneObject>::Get)) tree = tree->Parent();
    return tree;
}

void Renderer::Finish() { glFinish(); }

std::shared_ptr<Texture> Renderer::ReadWindow() {
    PaintWhatIsDue();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    return ReadPixels(0, Screen::Width() + 2 * Screen::Margin(), Screen::Height());
}

std::shared_ptr<Texture> Renderer::ReadTarget(const Texture& target) {
    glBindFramebuffer(GL_FRAMEBUFFER, GpuTextures::FrameBufferOf(target));
    return ReadPixels(0, target.Width(), target.Height());
}
