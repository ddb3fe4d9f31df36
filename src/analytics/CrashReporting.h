// The first error that nobody handled ends the game: it is written down and sent, the player is told, and the game
// quits. What could not be sent waits on disk for another start, but no longer than two weeks.
#pragma once

#include <exception>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "analytics/CrashReporter.h"
#include "base/DateTime.h"
#include "platform/SystemInfo.h"
#include "runtime/Json.h"

class Application;

// Adds facts to each crash log, under its name.
class ICrashLogDecorator {
public:
    virtual ~ICrashLogDecorator() = default;
    virtual std::string GetDecoratorName() const = 0;
    virtual Json GetExtraData() const = 0;  // null or an empty table: nothing
};

struct ScriptException {
    std::string type, message, stackTrace;
    static ScriptException Of(const std::exception_ptr& error, const std::string& where);
};

// The document that the crash service takes: the error, and the extra data as an attachment.
Json MakeCrashLog(const ScriptException& exception, const ISystemInfo& systemInfo,
                  const std::vector<std::shared_ptr<ICrashLogDecorator>>& decorators, DateTime now);

// The crash logs that wait, a file each.
class CrashReportsStore {
public:
    CrashReportsStore(std::filesystem::path folder, DateTime now);  // deletes those that are too old, or too many
    void Write(const Json& crashLog, DateTime now);
    std::vector<std::filesystem::path> Enumerate() const;  // the newest first

private:
    std::filesystem::path folder;
};

// Leaves a mark while the game runs: whoever finds it at the start, and nobody who still holds it, knows that the last
// run didn't end as it should.
class RunMark final : public ICrashReporter {
public:
    RunMark(const std::filesystem::path& dataFolder, Application& application);
    static bool IsHeld(const std::filesystem::path& dataFolder);  // a game runs with this data
    bool DidCrashInLastSession() const override { return didCrash; }
    bool HasCompany() const { return hasCompany; }  // another copy of the game runs, and has left the mark
    // Called once the modules that help the player after a crash exist. If the game is closed before that, the next
    // start still sees the mark of the crash.
    void WasNoticed() { *isUnnoticed = false; }

private:
    bool didCrash = false, hasCompany = false;
    std::shared_ptr<bool> isUnnoticed = std::make_shared<bool>(false);
};

class ICrashReporterPlugin {
public:
    virtual ~ICrashReporterPlugin() = default;
    virtual std::string GetInstallId() const = 0;  // by which the crash service knows this installation
};
