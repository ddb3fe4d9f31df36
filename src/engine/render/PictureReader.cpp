#include "engine/render/PictureReader.h"

#include <condition_variable>
#include <deque>
#include <fstream>
#include <iterator>
#include <mutex>
#include <thread>

namespace {

class Worker {
public:
    static Worker& Instance() {
        static Worker worker;
        return worker;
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
            std::ifstream stream(request->file, std::ios::binary);
            const std::string bytes{std::istreambuf_iterator<char>(stream), {}};
            request->picture = DecodePicture(bytes);
            request->isDone = true;
            request->isDone.notify_all();
        }
    }

    // Null at the end of the program.
    std::shared_ptr<PictureReader::Request> Next(const std::stop_token& stop) {
        std::unique_lock held(lock);
        while (news.wait(held, stop, [this] { return !requests.empty(); })) {
            const auto request = requests.front().lock();
            requests.pop_front();
            if (request) return request;
        }
        return nullptr;
    }

    std::mutex lock;
    std::condition_variable_any news;
    std::deque<std::weak_ptr<PictureReader::Request>> requests;
    std::jthread thread{[this](const std::stop_token& stop) { Work(stop); }};
};

}  // namespace

std::shared_ptr<PictureReader::Request> PictureReader::Read(std::filesystem::path file) {
    auto request = std::make_shared<Request>();
    request->file = std::move(file);
    Worker::Instance().Add(request);
    return request;
}
