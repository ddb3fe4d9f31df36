/*
 * Notices when the game ends badly, both within that run and at the next start. RunMark keeps a
 * locked file while the game runs; one that is left behind tells the next start of a crash. Within
 * the run, the handler that Build subscribes writes a crash log for the first unhandled error,
 * then lets Ending send it, show an alert and quit. ConstructCrashReporter must be called before
 * Build, which uses the RunMark that it makes.
 */
#include "analytics/CrashReporting.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "analytics/AppCenterCrashesSystemBuilder.h"
#include "analytics/crashes/CrashReportUploader.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "engine/app/Application.h"
#include "engine/app/Time.h"
#include "engine/scene/Component.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "runtime/Files.h"
#include "runtime/PlatformAlertView.h"
#include "runtime/Random.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

std::shared_ptr<RunMark> crashReporter;  // made before the modules are built

class ShutdownDecorator final : public ICrashLogDecorator {
public:
    explicit ShutdownDecorator(Application& application) {
        // The handler shares the flag instead of holding this, so it stays valid even if the
        // decorator is gone before the application.
        application.quitting.SubscribeForever([isShuttingDown = isShuttingDown] { *isShuttingDown = true; });
    }
    std::string GetDecoratorName() const override { return "shutdown-decorator"; }
    Json GetExtraData() const override { return JsonTable{{"IsShuttingDown", *isShuttingDown}}; }

private:
    std::shared_ptr<bool> isShuttingDown = std::make_shared<bool>(false);
};

class CrashReporterPlugin final : public ICrashReporterPlugin {
public:
    std::string GetInstallId() const override {
        constexpr std::string_view name = "AppCenterCrashesInstallId";
        if (!VantrelPlayerPrefs::HasKey(name)) VantrelPlayerPrefs::SetString(name, MakeGuid());
        return VantrelPlayerPrefs::GetString(name);
    }
};

// The error may have come before the texts were there.
std::string Translate(const char* text) {
    try {
        return L::Get(text);
    } catch (const Error&) {
        return text;
    }
}

// What the game still does after an error that nobody handled. It has a place of its own in each frame, since whatever
// is broken may keep the fibers of others from running.
class Ending final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    static void Begin(std::shared_ptr<CrashReportUploader> uploader, std::shared_ptr<CrashReportsStore> store) {
        SceneObject::Create("Ending").SurviveSceneChanges().Add<Ending>().fiber.Start(
            SendAndQuit(std::move(uploader), std::move(store)));
    }

protected:
    void Update() override { fiber.Step(); }

private:
    static Routine SendAndQuit(std::shared_ptr<CrashReportUploader> uploader,
                               std::shared_ptr<CrashReportsStore> store) {
        constexpr double patience = 5;  // a broken game must not go on for long
        if (uploader->IsConnected()) {
            // The upload that Build began may still be running, and waiting for it counts against
            // the same five seconds. Logs that aren't sent by then stay in the store.
            co_yield FiberHelper::RunWhile(uploader->UploadCrashReports(std::move(store)),
                                           [end = Time::RealTime() + patience] { return Time::RealTime() < end; });
        }
        const Routine alert = PlatformAlertView::Show(
            Translate("Unexpected Error"),
            Translate("Unfortunately an unexpected error occurred. The developers have been notified of the error. The "
                      "game will now quit."),
            Translate("OK"));
        // In a headless game nobody answers the alert, so it is shown for one frame only.
        co_yield FiberHelper::RunWhile(alert, [isFirst = true]() mutable {
            return std::exchange(isFirst, false) || !Application::Current().IsHeadless();
        });
        Application::Current().Quit();
    }

    Fiber fiber{*this};
};

std::filesystem::path FileIn(const std::filesystem::path& dataFolder) { return dataFolder / "running"; }

// Locks a file as long as this object lives, unless another program has locked it.
class FileLock {
public:
    // The order of the members matters: isElsewhere reads errno right after flock has failed,
    // where EWOULDBLOCK tells another holder from other failures. O_CLOEXEC keeps programs started
    // from here from inheriting the descriptor, and with it the lock.
    explicit FileLock(const std::filesystem::path& file)
        : descriptor(open(file.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600)),
          isMine(descriptor >= 0 && flock(descriptor, LOCK_EX | LOCK_NB) == 0),
          isElsewhere(descriptor >= 0 && !isMine && errno == EWOULDBLOCK) {}
    ~FileLock() {
        // Closing gives up the lock. The system does the same when the program dies, so a crashed
        // game leaves the file behind, but no lock.
        if (descriptor >= 0) close(descriptor);
    }
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;
    bool IsMine() const { return isMine; }
    bool IsElsewhere() const { return isElsewhere; }  // in the hands of another program

private:
    int descriptor;
    bool isMine, isElsewhere;
};

}  // namespace

bool RunMark::IsHeld(const std::filesystem::path& dataFolder) {
    const auto file = FileIn(dataFolder);
    // Looks for the file first, because FileLock would create it, and the next RunMark would take
    // it for the trace of a crash. If nobody holds the lock, it is taken here until the end of the
    // statement.
    return Files::Exists(file) && FileLock(file).IsElsewhere();
}

RunMark::RunMark(const std::filesystem::path& dataFolder, Application& application) {
    const auto file = FileIn(dataFolder);
    // Must come before FileLock, which creates the file: asked later, each start would look like
    // one after a crash.
    const bool wasThere = Files::Exists(file);
    std::error_code error;
    std::filesystem::create_directories(file.parent_path(), error);
    auto lock = std::make_shared<FileLock>(file);
    hasCompany = lock->IsElsewhere();
    // Without the lock the file may belong to a game that is still running, so it proves no crash
    // and isn't deleted at the end.
    if (!lock->IsMine()) return;
    didCrash = *isUnnoticed = wasThere;
    // An error that nobody handled ends the game in good order. It is a crash all the same.
    const auto hasFailed = std::make_shared<bool>(false);
    application.GetScene().unhandledError.SubscribeForever(
        [hasFailed](const std::exception_ptr&, const std::string&) { *hasFailed = true; });
    application.ended.SubscribeForever([=, isUnnoticed = isUnnoticed, lock = std::move(lock)]() mutable {
        // Deletes while the lock is still held, so that it can't remove the file of a program that
        // starts in between. After an unhandled error, or while an earlier crash is still
        // unnoticed, the file stays, and the next start counts as one after a crash.
        if (lock && !*hasFailed && !*isUnnoticed) Files::Delete(file);
        lock.reset();
    });
}

// Gives false if another program holds the lock in the same data folder.
bool AppCenterCrashesSystemBuilder::ConstructCrashReporter(Application& application) {
    crashReporter = std::make_shared<RunMark>(application.DataFolder(), application);
    return !crashReporter->HasCompany();
}

AppCenterCrashesSystem AppCenterCrashesSystemBuilder::Build() {
    const auto& [constants, gameDecorator, systemInfo] = needed;
    Application& application = Application::Current();
    const auto plugin = std::make_shared<CrashReporterPlugin>();
    const auto store = std::make_shared<CrashReportsStore>(application.DataFolder() / "crashlogs", DateTime::UtcNow());
    const auto uploader = std::make_shared<CrashReportUploader>(
        constants->GetConstantValue("CRASH_SERVICE_URL"), constants->GetConstantValue("APP_CENTER_APP_SECRET"), plugin);
    const std::vector<std::shared_ptr<ICrashLogDecorator>> decorators{gameDecorator,
                                                                      std::make_shared<ShutdownDecorator>(application)};
    application.GetScene().unhandledError.SubscribeForever(
        [=, systemInfo = systemInfo, isFirst = true](std::exception_ptr error, const std::string& where) mutable {
            const ScriptException exception = ScriptException::Of(error, where);
            Log::Error("{}: {}\n{}", exception.type, exception.message, exception.stackTrace);
            // Later errors are logged and no more: one run writes one crash log and begins one
            // Ending.
            if (!std::exchange(isFirst, false)) return;
            const DateTime now = DateTime::UtcNow();
            // Comes before Ending, so that the upload finds the log, and so that it is there for
            // the next start if the game dies now.
            store->Write(MakeCrashLog(exception, *systemInfo, decorators, now), now);
            Ending::Begin(uploader, store);
        });
    // Sends the crash logs of earlier runs.
    if (uploader->IsConnected()) FiberCtrl::Pool().Run(uploader->UploadCrashReports(store));
    crashReporter->WasNoticed();
    return {crashReporter, plugin};
}
// Instantiates the template here, where Build is defined, for other files to link against.
template BuilderInfo BuilderOf<AppCenterCrashesSystemBuilder>();
