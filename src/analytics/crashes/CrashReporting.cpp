#include "analytics/CrashReporting.h"

#include <SDL_messagebox.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/Application.h"
#include "platform/L.h"
#include "runtime/Files.h"
#include "runtime/Random.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

std::shared_ptr<ICrashReporter> crashReporter;  // there before the modules are built

class ShutdownDecorator final : public ICrashLogDecorator {
public:
    explicit ShutdownDecorator(Application& application) {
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

// Tells the player, and ends the game.
void NotifyUserAndQuit(Application& application) {
    if (!application.IsHeadless()) {
        const std::string text = Translate(
            "Unfortunately an unexpected error occurred. The developers have been notified of the error. The game will "
            "now quit.");
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, Translate("Unexpected Error").c_str(), text.c_str(), nullptr);
    }
    application.Quit();
}

}  // namespace

RunMark::RunMark(std::filesystem::path file, Application& application) : didCrash(std::filesystem::exists(file)) {
    Files::Write(file, "");
    application.quitting.SubscribeForever([file] { Files::Delete(file); });
}

void AppCenterCrashesSystemBuilder::ConstructCrashReporter(Application& application) {
    crashReporter = std::make_shared<RunMark>(application.DataFolder() / "running", application);
}

AppCenterCrashesSystem AppCenterCrashesSystemBuilder::Build() {
    const auto& [constants, gameDecorator, systemInfo] = needed;
    Application& application = Application::Current();
    const auto store = std::make_shared<CrashReportsStore>(application.DataFolder() / "crashlogs", DateTime::UtcNow());
    const std::vector<std::shared_ptr<ICrashLogDecorator>> decorators{gameDecorator,
                                                                      std::make_shared<ShutdownDecorator>(application)};
    application.GetScene().unhandledError.SubscribeForever(
        [store, decorators, systemInfo, isFirst = true](std::exception_ptr error, const std::string& where) mutable {
            const ScriptException exception = ScriptException::Of(error, where);
            Log::Error("{}: {}\n{}", exception.type, exception.message, exception.stackTrace);
            if (!std::exchange(isFirst, false)) return;
            const DateTime now = DateTime::UtcNow();
            store->Write(MakeCrashLog(exception, *systemInfo, decorators, now), now);
            NotifyUserAndQuit(Application::Current());
        });
    return {crashReporter, std::make_shared<CrashReporterPlugin>()};
}
