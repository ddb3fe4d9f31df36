#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "engine/render/Texture.h"
#include "runtime/Routine.h"

namespace UserSupport {

// A picture that the player wants to send.
struct ChosenPicture {
    std::string name;  // the name of its file, without extension
    std::shared_ptr<Texture> texture;
    std::shared_ptr<const std::string> png;
};

// Reads a PNG or JPEG file beside the game, and makes it smaller where one side is longer than 1024 pixels. Nothing
// when it is no picture, or far too large.
Routine ReadTexture(std::filesystem::path file, EnumeratorResult<std::shared_ptr<Texture>> result);
Routine ReadPicture(std::filesystem::path file, EnumeratorResult<std::optional<ChosenPicture>> result);

struct UploadResult {
    std::string url;    // the picture's address
    std::string error;  // for the player; empty when the upload has succeeded
};

class IImageUploader {
public:
    virtual ~IImageUploader() = default;
    // Uploads a picture. You can stop this by ending the fiber, but the picture may arrive all the same.
    virtual Routine Upload(ChosenPicture picture, EnumeratorResult<UploadResult> result) = 0;
};

}  // namespace UserSupport
