#pragma once

#include <filesystem>
#include <memory>

#include "base/Log.h"
#include "engine/render/PictureReader.h"
#include "runtime/Routine.h"

// Reads a picture beside the game, so that no frame waits for it. Null when the file holds none.
inline Routine ReadDownloadedPicture(std::filesystem::path file, EnumeratorResult<std::shared_ptr<Texture>> texture) {
    const auto request = PictureReader::Read(file);
    while (!request->IsDone()) co_yield NextFrame{};
    if (!request->picture) {
        Log::Warning("{} holds no picture", file.string());
        co_return;
    }
    texture.value = std::make_shared<Texture>();
    texture.value->SetPixels(request->picture->width, request->picture->height, std::move(request->picture->pixels));
}
