#pragma once

// Registers the settings of this room.
void RegisterCloudTypes();
