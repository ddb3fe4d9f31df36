#pragma once

#include <memory>
#include <string>

#include "map/SideMapButtons.h"
#include "ui/UILabel.h"
#include "ui/UIQuads.h"

// Beside the map, for as long as an offer runs.
class SpecialOfferSideMapButton final : public SideMapButton {
public:
    static void Describe(Description<SpecialOfferSideMapButton>& type);
    void SetTexture(std::shared_ptr<Texture> texture);  // null: the template's own picture
    void SetTimeLeft(std::string text) { timer->SetText(std::move(text)); }

private:
    Handle<UITextureQuad> textureQuad;
    Handle<SceneObject> ownPicture;
    Handle<UILabel> timer;
};
