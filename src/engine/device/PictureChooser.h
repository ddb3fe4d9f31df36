#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

// The desktop's own dialog, in which the player chooses one of his pictures: a PNG or JPEG file.
struct PictureChooser {
    // Called once, with nothing when he chose none.
    using Chosen = std::function<void(std::optional<std::filesystem::path>)>;

    // The game goes on meanwhile. One dialog at a time: who asks during the first gets its answer, in place of the
    // former one, who gets nothing. `failed` is called, too, when the desktop can't ask the player.
    static void Choose(const std::string& title, Chosen chosen, std::function<void()> failed = {});
    static bool IsAvailable();  // not every desktop has such a dialog

    // Sets who asks the player from now on, and returns who did before. For tests and scripts, which choose by
    // themselves. None stands for the desktop.
    using Presenter = std::function<void(Chosen)>;
    static Presenter SetPresenter(Presenter presenter);
};
