#pragma once

#include <stdexcept>
#include <string>

#include <fmt/format.h>

// A mistake of the program: somebody asked for what cannot be. Failures that the game expects are values instead.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Raises an Error whose text is put together as by fmt::format.
template <class... Arguments>
[[noreturn]] void Fail(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
    throw Error(fmt::format(text, std::forward<Arguments>(arguments)...));
}
