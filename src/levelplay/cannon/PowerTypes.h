#pragma once

// Makes the described classes around the cats' powers known by name.
void RegisterPowerTypes();
