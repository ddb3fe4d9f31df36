#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

class ClipArea;

// Puts the scene on the screen with OpenGL ES 3. There is one, made by the window when its GL context exists.
class Renderer {
public:
    // Without a screen nobody sees most frames. Unless each is to be painted, that waits until a picture is read.
    explicit Renderer(Color surroundings, bool paintsEachFrame);
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    // Null while there is no window: then nothing is drawn, and nothing else changes.
    static Renderer* Current();

    // Brings a texture that is loaded ahead to the graphics card, a part of it with each call. True once it can be
    // drawn. Call it in each frame before the texture takes the place of something else, so that it appears at once.
    static bool Prepare(const Texture& texture);
    // Does the same by itself in the next frames.
    static void PrepareSoon(std::weak_ptr<const Texture> texture);
    // Whether pictures that were loaded are still being read. A frame that draws one of them would wait for it.
    static bool IsReadingPictures();
    // Doesn't draw an object and what is below it, and lets no tap reach them. Everybody else finds them as they are.
    static void Hide(SceneObject& tree);
    static void Unhide(const Handle<SceneObject>& tree);
    static bool IsHidden(const SceneObject& object);

    // False where nobody may ever see a picture: it need not be ready before somebody looks.
    static bool PaintsEachFrame();

    // The scene has taken its step.
    void NextFrame();
    // Draws at once what all active cameras see, in order of their depth.
    void DrawFrame();

    // Draws a mesh at once, with the material's first look and a matrix of its own. Only for listeners of
    // Camera::drawn, and for the camera that has raised it.
    void DrawNow(const Mesh& mesh, const Material& material, const mat4& toWorld);
    // What is drawn after this call, which follows the cameras, lies over the whole window, in pixels from the lower
    // left corner of the game's part.
    void BeginPixels();

    // The objects that are drawn at a point of the window, in painting order, whether or not they let it shine through.
    std::vector<const SceneObject*> WhatIsAt(vec2 pixels);

    // Waits until everything is on the screen.
    void Finish();

    // The picture of the window, or of a camera's target, as it was drawn last.
    std::shared_ptr<Texture> ReadWindow();
    std::shared_ptr<Texture> ReadTarget(const Texture& target);

    // What the last frame cost.
    struct Statistics {
        int meshes = 0, batches = 0, triangles = 0;
        double submissionSeconds = 0;
    };
    const Statistics& LastFrame() const { return statistics; }

private:
    struct Gl;
    struct Item;

    void PaintWhatIsDue();
    void DrawCamera(Camera& camera);
    void CollectItems(const Camera& camera);
    void Append(const Mesh& mesh, std::size_t submesh, mat4 toWorld);
    void Submit();
    bool Use(const Material& material);

    std::unique_ptr<Gl> gl;
    std::vector<Item> items;
    std::vector<Handle<SceneObject>> hidden;
    mat4 toClip{1};
    Rect target;  // what the camera draws into, in pixels of the window or texture
    Rect limits;  // the same with the margins beside the game
    Statistics statistics;
    Color surroundings;  // where no camera draws
    const bool paintsEachFrame;
    bool isDue = false;  // the frame, which nobody has read yet
};
