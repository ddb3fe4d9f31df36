#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "engine/render/Texture.h"

// Reads pictures beside the game, in the order in which they are asked for. What nobody waits for any more is left out.
namespace PictureReader {

struct Request {
    bool IsDone() const;

    std::filesystem::path file;
    std::string bytes;  // of the file, if they have been read already
    std::atomic<bool> isDone = false;
    std::optional<DecodedPicture> picture;  // once it is done; nothing when the file holds none
};

std::shared_ptr<Request> Read(std::filesystem::path file);
std::shared_ptr<Request> Decode(std::string bytes);

}  // namespace PictureReader
