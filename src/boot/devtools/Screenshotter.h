#pragma once

#include <memory>

#include "engine/render/Texture.h"
#include "engine/scene/Component.h"

// Takes a picture of what all cameras see over a colour of the caller's choice, such as one that is cut away later. The
// window shows nothing of it.
class Screenshotter final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    void Trigger(Color clearColor);  // in the next frame
    const std::shared_ptr<Texture>& LastCapture() const { return lastCapture; }

protected:
    void LateUpdate() override;

private:
    std::optional<Color> requested;
    std::shared_ptr<Texture> lastCapture;
};
