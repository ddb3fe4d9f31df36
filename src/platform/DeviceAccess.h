#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// What lies beyond the game on its device: other programs, known by the names of their packages, and what the player
// has to permit before the game may do it.
class IDeviceAccess {
public:
    virtual ~IDeviceAccess() = default;
    virtual bool IsInstalled(std::string_view package) const = 0;
    // Starts the program, which shows the address if there is one. False when it isn't installed.
    virtual bool Launch(std::string_view package, std::string_view address = {}) = 0;

    virtual bool IsPermitted(std::string_view permission) const = 0;
    // Asks the player for those permissions that are missing. `answered` tells whether all of them are granted then. A
    // screen of the system may open for this.
    virtual void AskForPermissions(std::vector<std::string> permissions, std::function<void(bool)> answered) = 0;
};

// A desktop knows no packages, and lets a program do whatever the player himself may do.
class DesktopAccess final : public IDeviceAccess {
public:
    bool IsInstalled(std::string_view) const override { return false; }
    bool Launch(std::string_view, std::string_view) override { return false; }
    bool IsPermitted(std::string_view) const override { return true; }
    void AskForPermissions(std::vector<std::string>, std::function<void(bool)> answered) override { answered(true); }
};
