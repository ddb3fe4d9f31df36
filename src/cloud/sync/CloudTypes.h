#pragma once

// Makes the states of this room known to the settings.
void RegisterCloudTypes();
