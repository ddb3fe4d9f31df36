// What this installation of the game remembers about itself.
#pragma once

#include <memory>
#include <string>

#include "boot/RuntimeConsole.h"
#include "runtime/DateHelper.h"
#include "runtime/Stored.h"

// The id that the backend gave to this installation.
class IInstallId {
public:
    virtual ~IInstallId() = default;
    virtual std::string Get() const = 0;  // empty until there is one
    virtual void Set(std::string installId) = 0;
    virtual void Delete() = 0;
    bool IsSet() const { return !Get().empty(); }
};

struct PersistedInstallId {
    std::optional<std::string> value;
    static void Describe(auto& type) { type.Json("installId", &PersistedInstallId::value); }
};

class InstallId final : public IInstallId {
public:
    std::string Get() const override { return stored->value.value_or(""); }
    void Set(std::string installId) override { stored.Set({std::move(installId)}); }
    void Delete() override { stored.Set({}); }

private:
    Stored<PersistedInstallId> stored{"installId", "persistedInstallId"};
};

class IInstallTime {
public:
    virtual ~IInstallTime() = default;
    virtual int GetSecondsSinceFirstInstall() const = 0;
};

// Keeps the time of the first start, or the earliest one that an older version has kept.
class InstallTime final : public IInstallTime {
public:
    explicit InstallTime(std::shared_ptr<IVantrelDateTime> clock);
    int GetSecondsSinceFirstInstall() const override;

    // Commands that make the installation look older from the next start on.
    static std::vector<ConsoleCommand> ConsoleCommands();

private:
    void Save() const;

    std::shared_ptr<IVantrelDateTime> clock;
    DateTime firstInstall;
};
