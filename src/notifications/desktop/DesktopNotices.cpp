#include "notifications/DesktopNotices.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <deque>
#include <filesystem>
#include <mutex>
#include <vector>

#include "base/StableHash.h"
#include "engine/app/Application.h"
#include "engine/assets/ProjectFolders.h"
#include "notifications/desktop/SessionCommand.h"
#include "runtime/FiberCtrl.h"
#include "runtime/Files.h"
#include "runtime/RunOnThread.h"

namespace {

// Runs a command without showing its output. True when it has succeeded.
bool Execute(const std::vector<std::string>& command) {
    std::vector<char*> arguments;
    for (const std::string& part : command) arguments.push_back(const_cast<char*>(part.c_str()));
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t silence;
    posix_spawn_file_actions_init(&silence);
    for (const int output : {STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&silence, output, "/dev/null", O_WRONLY, 0);
    pid_t child = 0;
    const bool hasStarted = posix_spawnp(&child, arguments[0], &silence, nullptr, arguments.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&silence);
    int status = 0;
    while (hasStarted && waitpid(child, &status, 0) < 0 && errno == EINTR) {
    }
    return hasStarted && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

// Each notice is a unit of the session's manager: a timer until its time has come, and a service while it is shown. The
// names of both are made from the game's data folder and the notice's id, so that nothing about them has to be
// remembered here.
class SessionNotices final : public IDesktopNotices, public std::enable_shared_from_this<SessionNotices> {
public:
    explicit SessionNotices(Application& application)
        : mark(application.DataFolder() / "in-front"),
          family(fmt::format("dabbleroo-{:08x}", Hash(application.DataFolder().string()))) {
        const int file = open(mark.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
        flock(file, LOCK_EX | LOCK_NB);
        paused = application.paused.Subscribe([this, file](bool isPaused) {
            flock(file, isPaused ? LOCK_UN : LOCK_EX | LOCK_NB);
            if (!isPaused) Stop(family + "-*.service");  // the notices that he has seen meanwhile, not those to come
        });
    }

    bool IsSupported() const override { return true; }

    void Show(DesktopNotice notice) override {
        Cancel(notice.id);
        const auto& [id, title, text, when, end, link] = notice;
        std::vector<std::string> options{"--unit=" + UnitOf(id)};
        if (when) {
            options.push_back("--on-calendar=" + when->Format("yyyy-MM-dd HH:mm:ss") + " UTC");
            options.push_back("--timer-property=AccuracySec=1s");
        }
        // A scheduled notice is skipped while the game holds the mark, because somebody who is playing needs no
        // reminder. A game that is minimised doesn't hold it. An immediate one is for a player who has turned to
        // another window, so it is always shown.
        Add({SessionCommand(options,
                            {program.parent_path() / "reminder", when ? mark.string() : "",
                             title.empty() ? "Dabbleroo" : title, text, FindAssetFolders().back() / "Icon.png", program,
                             link, end ? std::to_string(static_cast<std::int64_t>(end->ToUnixSeconds())) : ""}),
             text});
    }
    void Cancel(std::string_view id) override { Stop(UnitOf(id) + ".*"); }
    void CancelAll() override { Stop(family + "-*"); }

private:
    struct Order {
        std::vector<std::string> command;
        std::string notice;  // the text of the notice, for reports; empty for commands that may fail silently
    };

    static std::uint32_t Hash(std::string_view text) { return static_cast<std::uint32_t>(StableHash(text)); }
    std::string UnitOf(std::string_view id) const { return fmt::format("{}-{:08x}", family, Hash(id)); }
    void Stop(const std::string& units) { Add({{"systemctl", "--user", "stop", units}, {}}); }

    // Commands take some hundredths of a second each, and their order matters. So one thread runs them one after
    // another, including those that are added as the game ends.
    void Add(Order order) {
        {
            const std::lock_guard lock(guard);
            orders.push_back(std::move(order));
            if (std::exchange(isWorking, true)) return;
        }
        FiberCtrl::Pool().Run(WorkOff(shared_from_this()), true);
    }
    static Routine WorkOff(std::shared_ptr<SessionNotices> self) {
        const auto refused = std::make_shared<std::vector<std::string>>();
        co_yield RunOnThread([self, refused] {
            while (const auto order = self->Next()) {
                if (!Execute(order->command) && !order->notice.empty()) refused->push_back(order->notice);
            }
        });
        for (const std::string& notice : *refused) self->failed.Raise(notice);
    }
    std::optional<Order> Next() {
        const std::lock_guard lock(guard);
        isWorking = !orders.empty();
        if (!isWorking) return std::nullopt;
        Order next = std::move(orders.front());
        orders.pop_front();
        return next;
    }

    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    const std::filesystem::path mark;
    const std::string family;
    std::mutex guard;
    std::deque<Order> orders;
    bool isWorking = false;
    Subscription paused;
};

bool HasSessionManager() {
    const char* folder = std::getenv("XDG_RUNTIME_DIR");
    return folder && Files::Exists(std::filesystem::path(folder) / "systemd/private");
}

}  // namespace

void TurnIntoNotice(const std::string& text) {
    const auto program = std::filesystem::read_symlink("/proc/self/exe"), reminder = program.parent_path() / "reminder";
    execl(reminder.c_str(), reminder.c_str(), "", "Dabbleroo", text.c_str(), "dabbleroo", program.c_str(), "", nullptr);
}

std::shared_ptr<IDesktopNotices> MakeDesktopNotices(Application& application) {
    if (application.IsTrial() || !HasSessionManager()) return std::make_shared<NoDesktopNotices>();
    return std::make_shared<SessionNotices>(application);
}
