/*
 * Takes the requested picture by lending all cameras a new background and, where they have no
 * target, a shared texture, drawing one extra frame and then giving everything back. Trigger only
 * notes the colour; a second call before LateUpdate replaces the first.
 */
#include "boot/devtools/Screenshotter.h"

#include "engine/app/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

void Screenshotter::Trigger(Color clearColor) { requested = clearColor; }

void Screenshotter::LateUpdate() {
    // The request is taken out before the checks, so without a renderer or a camera it is dropped,
    // not kept for a later frame.
    const std::optional<Color> color = std::exchange(requested, {});
    Renderer* renderer = Renderer::Current();
    const auto all = Camera::All();
    if (!color || !renderer || all.empty()) return;

    struct Look {
        std::shared_ptr<Texture> target;
        Color background;
        Camera::Clear clear;
    };
    const auto picture = std::make_shared<Texture>(Screen::Width(), Screen::Height());
    std::vector<Look> before;
    for (Camera* camera : all) {
        before.push_back({camera->target, camera->background, camera->clear});
        if (!camera->target) camera->target = picture;
        camera->background = *color;
    }
    // Whatever the first camera clears normally, here it must lay down the colour.
    all.front()->clear = Camera::Clear::Color;
    renderer->DrawFrame();
    lastCapture = renderer->ReadTarget(*picture);
    for (std::size_t i = 0; i < all.size(); ++i) {
        all[i]->target = before[i].target;
        all[i]->background = before[i].background;
        all[i]->clear = before[i].clear;
    }
}
