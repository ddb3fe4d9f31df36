#include "engine/render/PictureReader.h"

#include <array>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/assets/ReadFile.h"
#include "engine/render/Renderer.h"

namespace {

class Workers {
public:
    static Workers& Instance() {
        static Workers workers;
        return workers;
    }

    Workers() {
        for (std::jthread& thread : threads) thread = std::jthread([this](const std::stop_token& stop) { Work(stop); });
    }

    void Add(const std::shared_ptr<PictureReader::Request>& request) {
        {
            const std::scoped_lock held(lock);
            requests.emplace_back(request);
        }
        news.notify_one();
    }

private:
    void Work(const std::stop_token& stop) {
        while (const auto request = Next(stop)) {
            try {
                if (const auto bytes = ReadFile(request->file)) request->picture = DecodePicture(*bytes);
            } catch (const std::exception& error) {  // a disk that fails, or too little memory
                Log::Warning("the picture '{}' can't be read: {}", request->file.string(), error.what());
            }
            request->isDone = true;
            request->isDone.notify_all();
        }
    }

    // The next picture to read. Null when the program ends, also if some are still waiting.
    std::shared_ptr<PictureReader::Request> Next(const std::stop_token& stop) {
        std::unique_lock held(lock);
        while (news.wait(held, stop, [this] { return !requests.empty(); }) && !stop.stop_requested()) {
            const auto request = requests.front().lock();
            requests.pop_front();
            if (request) return request;
        }
        return nullptr;
    }

    std::mutex lock;
    std::condition_variable_any news;
    std::deque<std::weak_ptr<PictureReader::Request>> requests;
    std::array<std::jthread, 3> threads;
};

}  // namespace

void PictureReader::Request::Begin() {
    if (!std::exchange(hasBegun, true)) Workers::Instance().Add(shared_from_this());
}

void PictureReader::Request::Await() {
    Begin();
    isDone.wait(false);
}

bool PictureReader::Request::IsDone() {
    Begin();
    if (Time::HasFixedFrames()) Await();  // every run is the same
    return isDone;
}

std::shared_ptr<PictureReader::Request> PictureReader::Read(std::filesystem::path file) {
    const auto request = std::make_shared<Request>();
    request->file = std::move(file);
    if (Renderer::PaintsEachFrame()) request->Begin();
    return request;
}
