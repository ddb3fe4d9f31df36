#include <sys/file.h>
#include <sys/stat.h>

#include <csignal>

#include "base/Log.h"
#include "boot/Constants.h"
#include "engine/assets/ProjectFolders.h"
#include "engine/assets/Resources.h"
#include "peer/Peer.h"

namespace {

constexpr const char* usage = R"(peer --folder DIR
  Plays the services that the game speaks with, until it is ended. `dabbleroo --constants DIR/constants.txt` finds them.
)";

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 3 || std::string_view(arguments[1]) != "--folder") {
        fmt::print(stderr, "{}", usage);
        return 2;
    }
    try {
        umask(077);  // other users of this computer can't read what the players do
        sigset_t ends;
        sigemptyset(&ends);
        for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaddset(&ends, signal);
        pthread_sigmask(SIG_BLOCK, &ends, nullptr);

        const std::filesystem::path folder = arguments[2];
        std::filesystem::create_directories(folder);
        const int lock = open((folder / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
        if (flock(lock, LOCK_EX | LOCK_NB) != 0) {
            fmt::print("Another peer answers for {} already.\n", folder.string());
            return 0;
        }
        Resources::SetFolders(FindAssetFolders());
        const Peer peer(folder, ReadConstants());
        fmt::print("{} answers; the game finds it with --constants {}\n", peer.Url(""), peer.Constants().string());
        std::fflush(stdout);
        int signal = 0;
        sigwait(&ends, &signal);
        return 0;
    } catch (const std::exception& error) {
        Log::Error("{}", error.what());
        return 1;
    }
}
