/*
 * Runs actions on at most three shared threads while the calling fiber yields once per frame until
 * its action is done. Fiber and worker share one Work object: the worker stores a thrown
 * exception, sets isDone last, and the fiber then rethrows what it finds. Threads start on demand
 * and stay until JoinThreads.
 */
#include "runtime/RunOnThread.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/app/Time.h"

namespace {

struct Work {
    std::function<void()> action;
    std::exception_ptr error;
    std::atomic<bool> isDone = false;
};

class Workers {
public:
    static Workers& Instance() {
        static Workers workers;
        return workers;
    }
    ~Workers() { Join(); }

    void Add(std::shared_ptr<Work> work) {
        std::lock_guard lock(guard);
        waiting.push_back(std::move(work));
        // A thread is started only when queued items outnumber idle threads. A notified thread
        // counts as idle until it has the lock again, so two quick Adds with one idle thread start
        // a second.
        if (threads.size() < 3 && waiting.size() > idle) threads.emplace_back([this] { Run(); });
        changed.notify_one();
    }

    void Join() {
        {
            std::lock_guard lock(guard);
            isEnding = true;
            changed.notify_all();
        }
        for (std::thread& thread : threads) thread.join();
        threads.clear();
        isEnding = false;
    }

private:
    void Run() {
        std::unique_lock lock(guard);
        for (;;) {
            ++idle;
            changed.wait(lock, [this] { return isEnding || !waiting.empty(); });
            --idle;
            // An ending thread returns only when the queue is empty, so work added before Join
            // still runs.
            if (waiting.empty()) return;
            const auto work = std::move(waiting.front());
            waiting.pop_front();
            lock.unlock();
            try {
                work->action();
            } catch (...) {
                work->error = std::current_exception();
            }
            // The captures are destroyed before isDone lets the fiber go on.
            work->action = nullptr;
            work->isDone = true;
            work->isDone.notify_all();
            lock.lock();
        }
    }

    std::mutex guard;
    std::condition_variable changed;
    std::deque<std::shared_ptr<Work>> waiting;
    std::vector<std::thread> threads;
    std::size_t idle = 0;
    bool isEnding = false;
};

}  // namespace

Routine RunOnThread(std::function<void()> action) {
    const auto work = std::make_shared<Work>();
    work->action = std::move(action);
    Workers::Instance().Add(work);
    if (Time::HasFixedFrames()) work->isDone.wait(false);  // every run is the same
    while (!work->isDone) co_yield NextFrame{};
    if (work->error) std::rethrow_exception(work->error);
}

void JoinThreads() { Workers::Instance().Join(); }
