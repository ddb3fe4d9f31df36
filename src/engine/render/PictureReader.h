#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <optional>

#include "engine/render/Texture.h"

// Reads pictures beside the game, in the order in which they are asked for. What nobody waits for any more is left out.
// Where not every frame is painted, reading one begins when somebody looks at it.
namespace PictureReader {

struct Request : std::enable_shared_from_this<Request> {
    bool IsDone();
    void Await();

    std::filesystem::path file;
    std::atomic<bool> isDone = false;
    std::optional<DecodedPicture> picture;  // valid when `isDone`; nothing when the file holds no picture

    void Begin();

private:
    bool hasBegun = false;
};

std::shared_ptr<Request> Read(std::filesystem::path file);

}  // namespace PictureReader
