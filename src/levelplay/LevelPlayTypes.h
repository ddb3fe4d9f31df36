#pragma once

// Makes the described classes of this room known by name, and those of the rooms that it stands on.
void RegisterLevelPlayTypes();
