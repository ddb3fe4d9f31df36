#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

// A message of the device itself, above all views and independent of them: for what the player must know before the
// game ends, or while there are no views yet.
struct NativeAlert {
    std::string title, message;
    std::vector<std::string> buttons;
    // With the index of the pressed button, or nothing when the back key closed it. Called once.
    std::function<void(std::optional<std::size_t>)> answered;

    // A desktop has no such thing, so the game's own window draws it, one after another.
    static void Show(NativeAlert alert);
    static bool IsShown();  // views take no input meanwhile

    // Sets who shows alerts from now on, and returns who did before. For tests, which answer by themselves.
    using Presenter = std::function<void(NativeAlert)>;
    static Presenter SetPresenter(Presenter presenter);
};
