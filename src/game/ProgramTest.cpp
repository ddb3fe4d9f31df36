// The game as a program of its own, as a terminal or the desktop starts it.
#include <gtest/gtest.h>

#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "runtime/Files.h"

namespace {

struct ProgramTest : testing::Test {
    ProgramTest() { std::filesystem::create_directories(folder); }
    ~ProgramTest() override { Files::Delete(folder); }

    // $game is the program, and lies elsewhere.
    int Run(const std::string& commands) const {
        const auto game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "dabbleroo";
        return std::system(fmt::format("cd {} && game={}\n{}", folder.string(), game.string(), commands).c_str());
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("dabbleroo-program-{}", getpid());
};

}  // namespace

TEST_F(ProgramTest, OutlivesWhoReadsItsErrorsAndLeavesBrowsersAsTheyAre) {
    Files::Write(folder / "constants", "LEGAL_SITE https://example.org\n");
    Files::Write(folder / "script", "seconds 6\ntap Settings\nseconds 2\ntap Links/Terms\nframes 5\n");
    // The game ignores the signal that tells of a reader who has gone. Others die of it, as they expect.
    Files::Write(folder / "xdg-open", "#!/bin/sh\nsh -c 'kill -PIPE $$'\necho $? > .browser\nmv .browser browser\n");
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    EXPECT_EQ(Run(R"(PATH=$PWD:$PATH
        options="--headless --log --data data --constants constants --map --won 1 --script script"
        ($game $options 2>&1; echo $? > status) | true)"),
              0);
    EXPECT_EQ(Files::Read(folder / "status"), "0\n");
    for (int i = 0; i < 100 && !Files::Exists(folder / "browser"); ++i) usleep(50'000);
    EXPECT_EQ(Files::Read(folder / "browser"), "141\n");
}

TEST_F(ProgramTest, EndsInGoodOrderWhenItsTerminalIsClosed) {
    EXPECT_EQ(Run(R"(env --default-signal=HUP $game --headless --data data --map &
        for i in $(seq 300); do [ -f data/preferences ] && break; sleep 0.1; done
        kill -HUP $!
        wait $!)"),
              0);
    EXPECT_FALSE(Files::Exists(folder / "data/running")) << "the next start would take it for a crash";
}
