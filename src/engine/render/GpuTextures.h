#pragma once

#include <GLES3/gl3.h>

#include <memory>

#include "engine/render/Texture.h"

// The copies of pictures on the graphics card. A texture keeps its own, as long as the renderer is there.
namespace GpuTextures {

void RendererCame();
void RendererGoes();

// So many bytes of expected pictures go there with each frame: at its end, with what is left of its share.
void BeginFrame();
void EndFrame();
void Expect(std::weak_ptr<const Texture> texture);
bool HaveExpectedArrived();  // from their files

// The next mesh is drawn with this one. False while it is still on its way, and nobody waits for it.
bool Use(const Texture& texture, bool isAwaited);
// The frame buffer through which a camera draws into this texture.
GLuint FrameBufferOf(const Texture& target);

}  // namespace GpuTextures
