#pragma once

// Makes the engine's described classes known by name.
void RegisterEngineTypes();
