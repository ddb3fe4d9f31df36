#include "engine/render/GpuTextures.h"

#include <algorithm>
#include <deque>
#include <optional>

namespace {

bool isThere = false;     // whether the renderer exists
unsigned generation = 0;  // counts those there have been

// A texture on the graphics card that a large picture no longer needs. It is kept for the next one of the same size,
// since making a new one takes longer than filling it.
struct SpareTexture {
    GLuint id;
    GLsizei width, height;
};
constexpr std::size_t mostSpareTextures = 3;
std::vector<SpareTexture> spareTextures;

// The renderer's copy of a picture, and its frame buffer when a camera draws into it.
struct GpuTexture {
    GLuint id = 0, frameBuffer = 0;
    unsigned version = 0, nextVersion = 0;
    std::optional<Texture::Wrap> wrap;
    GLsizei rows = 0;  // of the next version that are there already
    GLsizei width = 0, height = 0;
    const unsigned madeBy = generation;
    const bool isOneOfMany;  // which are loaded ahead
    explicit GpuTexture(const Texture& texture) : isOneOfMany(texture.WasLoadedAhead()) {}
    ~GpuTexture() {
        if (!isThere || madeBy != generation) return;
        if (frameBuffer) glDeleteFramebuffers(1, &frameBuffer);
        if (!isOneOfMany || width * height < 512 * 512) {
            glDeleteTextures(1, &id);
            return;
        }
        spareTextures.push_back({id, width, height});
        if (spareTextures.size() <= mostSpareTextures) return;
        glDeleteTextures(1, &spareTextures.front().id);
        spareTextures.erase(spareTextures.begin());
    }
    // Binds a texture with room for a picture of this size.
    void MakeRoom(GLsizei newWidth, GLsizei newHeight) {
        width = newWidth;
        height = newHeight;
        const auto spare = std::ranges::find_if(
            spareTextures, [this](const SpareTexture& it) { return it.width == width && it.height == height; });
        if (spare == spareTextures.end()) {
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
            return;
        }
        glDeleteTextures(1, &id);
        glDeleteFramebuffers(1, &frameBuffer);
        frameBuffer = 0;
        id = spare->id;
        spareTextures.erase(spare);
        glBindTexture(GL_TEXTURE_2D, id);
    }
};

// Pictures from files go to the graphics card in slices as soon as they are read, so that no frame waits for them. Only
// what is drawn before that goes at once.
constexpr std::size_t bytesPerFrame = 2 << 20;
std::size_t bytesLeft = 0;
std::deque<std::weak_ptr<const Texture>> expected;

bool UploadSlice(GpuTexture& gpu, const Texture& texture, bool isAwaited) {
    const GLsizei width = texture.Width(), height = texture.Height();
    const auto rowSize = static_cast<std::size_t>(4 * width);
    if (!isAwaited && (!texture.HasArrived() || bytesLeft < rowSize)) return false;
    if (std::exchange(gpu.nextVersion, texture.Version()) != texture.Version()) {
        gpu.rows = 0;
        if (gpu.width != width || gpu.height != height) gpu.MakeRoom(width, height);
    }
    GLsizei rows = height - gpu.rows;
    if (!isAwaited) {
        rows = std::min(rows, static_cast<GLsizei>(bytesLeft / rowSize));
        bytesLeft -= static_cast<std::size_t>(rows) * rowSize;
    }
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, gpu.rows, width, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                    &texture.Pixels()[static_cast<std::size_t>(gpu.rows) * rowSize]);
    gpu.rows += rows;
    return gpu.rows == height;
}

// Brings a texture to the graphics card. Null while it is still on its way and nobody waits for it.
GpuTexture* Upload(const Texture& texture, bool isAwaited) {
    auto gpu = std::static_pointer_cast<GpuTexture>(texture.gpu);
    if (!gpu || gpu->madeBy != generation) {
        gpu = std::make_shared<GpuTexture>(texture);
        glGenTextures(1, &gpu->id);
        texture.gpu = gpu;
    }
    glBindTexture(GL_TEXTURE_2D, gpu->id);
    if (gpu->version != texture.Version()) {
        if (!UploadSlice(*gpu, texture, isAwaited)) return nullptr;
        texture.ForgetPixels();
        gpu->version = texture.Version();
        gpu->wrap.reset();
    }
    if (gpu->wrap != texture.wrap) {
        gpu->wrap = texture.wrap;
        const GLint filter = texture.isSmooth ? GL_LINEAR : GL_NEAREST;
        const GLint wrap = texture.wrap == Texture::Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    }
    return gpu.get();
}

}  // namespace

void GpuTextures::RendererCame() {
    isThere = true;
    ++generation;
    spareTextures.clear();
}
void GpuTextures::RendererGoes() { isThere = false; }

void GpuTextures::BeginFrame() { bytesLeft = bytesPerFrame; }

void GpuTextures::EndFrame() {
    while (!expected.empty()) {
        if (const auto texture = expected.front().lock(); texture && !Upload(*texture, false)) return;
        expected.pop_front();
    }
}

void GpuTextures::Expect(std::weak_ptr<const Texture> texture) { expected.push_back(std::move(texture)); }

bool GpuTextures::HaveExpectedArrived() {
    return std::ranges::all_of(expected, [](const std::weak_ptr<const Texture>& it) {
        const auto texture = it.lock();
        return !texture || texture->HasArrived();
    });
}

bool GpuTextures::Use(const Texture& texture, bool isAwaited) { return Upload(texture, isAwaited) != nullptr; }

GLuint GpuTextures::FrameBufferOf(const Texture& target) {
    GpuTexture* gpu = Upload(target, true);
    if (!gpu->frameBuffer) {
        glGenFramebuffers(1, &gpu->frameBuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, gpu->frameBuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, gpu->id, 0);
    }
    return gpu->frameBuffer;
}
