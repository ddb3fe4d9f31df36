// The game as a program of its own, as a terminal or the desktop starts it.
#include <gtest/gtest.h>

#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "runtime/Files.h"

TEST(Program, OutlivesWhoReadsItsErrorsAndLeavesBrowsersAsTheyAre) {
    const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "dabbleroo";
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("dabbleroo-program-{}", getpid());
    Files::Write(folder / "constants", "LEGAL_SITE https://example.org\n");
    Files::Write(folder / "script", "seconds 6\ntap Settings\nseconds 2\ntap Links/Terms\nframes 5\n");
    // The game ignores the signal that tells of a reader who has gone. Others die of it, as they expect.
    Files::Write(folder / "xdg-open", "#!/bin/sh\nsh -c 'kill -PIPE $$'\necho $? > .browser\nmv .browser browser\n");
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    const std::string command = fmt::format(
        "cd {} && (PATH=$PWD:$PATH {} --headless --log --data data --constants constants --map --won 12 --script "
        "script "
        "2>&1; echo $? > status) | true",
        folder.string(), program.string());
    EXPECT_EQ(std::system(command.c_str()), 0);
    EXPECT_EQ(Files::Read(folder / "status"), "0\n");
    for (int i = 0; i < 100 && !Files::Exists(folder / "browser"); ++i) usleep(50'000);
    EXPECT_EQ(Files::Read(folder / "browser"), "141\n");
    Files::Delete(folder);
}
