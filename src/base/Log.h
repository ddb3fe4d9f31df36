#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include <fmt/format.h>

// The console log of the program: one line a message, to the error output and to whoever listens.
namespace Log {

enum class Level { Plain, Warning, Error };

void Write(Level level, std::string_view text);

template <class... Arguments>
void Info(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
    Write(Level::Plain, fmt::format(text, std::forward<Arguments>(arguments)...));
}
template <class... Arguments>
void Warning(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
    Write(Level::Warning, fmt::format(text, std::forward<Arguments>(arguments)...));
}
template <class... Arguments>
void Error(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
    Write(Level::Error, fmt::format(text, std::forward<Arguments>(arguments)...));
}

// Hears every message, from any thread. One listener: the crash reporter, or a test.
using Listener = std::function<void(Level level, std::string_view text)>;
Listener SetListener(Listener listener);  // returns the one before

// Collects what is logged while it lives, in place of printing it: for tests that expect a complaint.
class Capture {
public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;
    Capture& operator=(const Capture&) = delete;
    std::string Text() const;  // one line a message: "warning: ..."

private:
    std::shared_ptr<std::string> text;
    Listener before;
};

}  // namespace Log
