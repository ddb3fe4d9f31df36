#pragma once

#include <exception>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/AutomaticBootstrapper.h"
#include "boot/ManagerRepository.h"
#include "levelplay/session/LevelServices.h"
#include "map/MainMapFlow.h"
#include "runtime/Routine.h"

class Application;
class IFlow;

// Puts the game together, behind the splash: all modules and what they do for each other in one frame. In the next it
// tells everybody, and leads into the first flow. Whoever wants to start another way overrides a part of it. With it go
// all services: first they hear that the application ends, and what they store then still reaches the disk.
class Boot : public std::enable_shared_from_this<Boot> {
public:
    // The file's constants win over those that the game was built with.
    explicit Boot(Application& application, std::filesystem::path constants = {})
        : application(application), constantsFile(std::move(constants)) {}
    virtual ~Boot();

    void Start();
    const BuildResults& GetBuildResults() const { return bootstrapper.GetBuildResults(); }
    bool HasBooted() const { return hasBooted; }
    // An error that nobody handled has ended the game, or will do so after this frame.
    bool HasFailed() const { return hasFailed; }

protected:
    virtual std::vector<BuilderInfo> GetTypesToBoot() const;
    // What modules do for each other, and for code that looks for them in the repository.
    virtual void RegisterManagers();
    // Another game runs with the same data, and this one would write its older state over what the player reaches there.
    virtual void EndSecondCopy();
    // Leads into the first flow.
    virtual void BootCompleted();
    // Where the game begins, in place of its title.
    virtual std::shared_ptr<IFlow> CreateFirstFlow() const { return nullptr; }
    virtual LevelServices GetLevelServices() const;
    MainLevelServices GetMainLevelServices() const;
    MainMapServices GetMainMapServices() const;

    Application& application;
    ManagerRepository repository;

private:
    Routine Setup();
    void RegisterFriends();
    void RegisterMap();
    void RegisterLevels();
    void RegisterStart();
    void ErrorRaised(std::exception_ptr error, const std::string& where);

    std::filesystem::path constantsFile;
    AutomaticBootstrapper bootstrapper;
    bool hasBooted = false, hasFailed = false;
    Subscription errors;
};
