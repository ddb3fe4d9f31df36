#pragma once

#include <filesystem>

class Application;
class AutomaticBootstrapper;

// What exists before any module is built: facts of the device and of this build, and what modules leave to the game.
// The constants of the file win over those that the game was built with.
void AddInitializationObjects(AutomaticBootstrapper& added, Application& application,
                              const std::filesystem::path& constantsFile);
