// The game as a program of its own, as a terminal or the desktop starts it.
#include <gtest/gtest.h>

#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "engine/assets/ProjectFolders.h"
#include "runtime/Files.h"

namespace {

struct ProgramTest : testing::Test {
    // $game is the program, and lies elsewhere.
    int Run(const std::string& commands) const {
        const auto game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "dabbleroo";
        return std::system(fmt::format("cd {} && game={}\n{}", folder.string(), game.string(), commands).c_str());
    }

    const std::filesystem::path folder = testing::TempDir();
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
    for (int i = 0; i < 1000 && !Files::Exists(folder / "browser"); ++i) usleep(100'000);
    EXPECT_EQ(Files::Read(folder / "browser"), "141\n");
}

TEST_F(ProgramTest, EndsInGoodOrderWhenItsTerminalIsClosed) {
    EXPECT_EQ(Run(R"(env --default-signal=HUP $game --headless --data data --map &
        for i in $(seq 3000); do [ -f data/preferences ] && break; sleep 0.1; done
        kill -HUP $!
        wait $!)"),
              0);
    EXPECT_FALSE(Files::Exists(folder / "data/running")) << "the next start would take it for a crash";
}

TEST_F(ProgramTest, EndsInGoodOrderWhenThePlayerLogsOut) {
    if (std::system("command -v Xvfb > /dev/null") != 0) GTEST_SKIP() << "there is no X server for tests here";
    EXPECT_EQ(Run(R"(Xvfb -displayfd 3 3> display 2> /dev/null &
        server=$!
        for i in $(seq 300); do [ -s display ] && break; sleep 0.1; done
        DISPLAY=:$(cat display) SDL_VIDEODRIVER=x11 SDL_AUDIODRIVER=dummy $game --data data --map 2> /dev/null &
        for i in $(seq 3000); do [ -f data/preferences ] && break; sleep 0.1; done
        kill $server
        wait $!)"),
              0);
    EXPECT_FALSE(Files::Exists(folder / "data/running")) << "the next start would take it for a crash";
}

// The computer goes off at some step of an update, in the midst of what is removed or copied, and the next update finds
// the disk full. During the last one somebody begins to play.
TEST_F(ProgramTest, IsWholeAgainWhateverBecomesOfUpdates) {
    const auto project = FindAssetFolders().front().parent_path().parent_path();
    std::filesystem::create_directories(folder / "tools");
    std::filesystem::copy_file(project / "install", folder / "install");
    const auto add = [this](const std::string& program, const std::string& text) {
        Files::Write(folder / program, "#!/bin/sh\n" + text);
        std::filesystem::permissions(folder / program, std::filesystem::perms::owner_all);
    };
    add("tools/build", "");
    add("sync", R"([ -z "$isOpened" ] || { .local/lib/dabbleroo/bin/dabbleroo 60 & echo $! > player; sleep 0.2; })");
    add("chown", "echo $* > returned");  // what root has built, to who can build here
    add("step", R"(echo >> steps; [ $(wc -l < steps) != "$last" ] || kill -9 $PPID)");
    add("mv", R"(/bin/mv "$@"; . ./step)");
    add("rm", R"(shift; for game; do /bin/rm -f $game/begin; . ./step; /bin/rm -rf $game; done)");
    add("cmake", R"([ $6 = game ] || exit 0
        new=$DESTDIR$4/lib/dabbleroo; mkdir -p $new; echo $version > $new/begin; . ./step
        [ -z "$isFull" ] && echo $version > $new/end)");
    EXPECT_EQ(Run(R"(exec > /dev/null 2>&1
        export HOME=$PWD PATH=$PWD:$PATH
        version=1 ./install
        grep build returned || exit 8
        for last in 2 3 4 5 6; do
            /bin/rm steps; last=$last version=$last ./install
            isFull=yes version=full ./install
            cmp .local/lib/dabbleroo/begin .local/lib/dabbleroo/end || exit $last
        done
        mkdir .local/lib/dabbleroo/bin
        cp /bin/sleep .local/lib/dabbleroo/bin/dabbleroo
        isOpened=yes version=opened ./install && exit 7
        kill $(cat player)
        ! grep opened .local/lib/dabbleroo/begin)"),
              0);
}
