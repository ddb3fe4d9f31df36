#pragma once

#include "runtime/Routine.h"

// Shows an alert of the device and waits for its answer.
namespace PlatformAlertView {

Routine Show(std::string title, std::string message, std::string button0Text);
// The callback gets 1 for the second button, and 0 for the first one or the back key.
Routine Show(std::string title, std::string message, std::string button0Text, std::string button1Text,
             std::function<void(int)> callback = nullptr);

}  // namespace PlatformAlertView
