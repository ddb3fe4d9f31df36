#pragma once

#include <string>

#include "runtime/Json.h"
#include "runtime/Routine.h"

// What the player wants after signing in with another account than the one whose settings this device holds.
enum class LoginPickResult : int { Cancel = 0, Continue = 1 };  // keep this device's, or take the account's

// Asks and tells the player what the synchronization of his settings can't decide alone.
class IUserSettingsProvider {
public:
    virtual ~IUserSettingsProvider() = default;
    // This version of the game is too old for the settings. The player is told at the next good moment.
    virtual void ShowIncompatibilityInfo(std::string minCompatibleVersion) = 0;
    // Tells the player that the game must start again, and ends when he has read it.
    virtual Routine ShowApplicationQuitView() = 0;
    virtual Routine ChooseUserSettingsForUserSwitch(Json localPrivateSettings, Json remotePrivateSettings,
                                                    EnumeratorResult<LoginPickResult> choice) = 0;
};
