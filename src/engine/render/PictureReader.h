#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <optional>

#include "engine/render/Texture.h"

// Reads picture files beside the game, one after the other. Those that nobody waits for any more are left out.
namespace PictureReader {

struct Request {
    std::filesystem::path file;
    std::atomic<bool> isDone = false;
    std::optional<DecodedPicture> picture;  // once it is done; nothing when the file holds none
};

std::shared_ptr<Request> Read(std::filesystem::path file);

}  // namespace PictureReader
