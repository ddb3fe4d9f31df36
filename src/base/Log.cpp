#include "base/Log.h"

#include <cstdio>
#include <memory>
#include <mutex>

namespace {

std::mutex guard;
Log::Listener current;
int captures = 0;

std::string_view NameOf(Log::Level level) {
    switch (level) {
        case Log::Level::Warning:
            return "warning: ";
        case Log::Level::Error:
            return "error: ";
        default:
            return "";
    }
}

}  // namespace

void Log::Write(Level level, std::string_view text) {
    Listener listener;
    bool isCaptured = false;
    {
        std::lock_guard lock(guard);
        listener = current;
        isCaptured = captures > 0;
    }
    if (!isCaptured) {
        // The terminal may be gone, or the disk full that holds the error output: the game goes on without this line.
        const std::string line = fmt::format("{}{}\n", NameOf(level), text);
        std::fwrite(line.data(), 1, line.size(), stderr);
    }
    if (listener) listener(level, text);
}

Log::Listener Log::SetListener(Listener listener) {
    std::lock_guard lock(guard);
    return std::exchange(current, std::move(listener));
}

Log::Capture::Capture() : text(std::make_shared<std::string>()) {
    before = SetListener([text = text](Level level, std::string_view message) {
        std::lock_guard lock(guard);  // other threads write, too
        text->append(NameOf(level)).append(message).append("\n");
    });
    std::lock_guard lock(guard);
    ++captures;
}

Log::Capture::~Capture() {
    SetListener(std::move(before));
    std::lock_guard lock(guard);
    --captures;
}

std::string Log::Capture::Text() const {
    std::lock_guard lock(guard);
    return *text;
}
