#pragma once

#include <functional>

#include "runtime/Routine.h"

// The only way off the main thread. A routine yields this one, the action runs on a worker meanwhile, and an error that
// it raises is raised here. The action shares its data with nobody: it may outlive the routine that waits.
Routine RunOnThread(std::function<void()> action);

// Waits for the actions that still run. The application does so at its end, while everything is there that they use.
void JoinThreads();
