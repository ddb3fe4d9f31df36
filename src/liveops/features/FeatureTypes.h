#pragma once

// Adds the classes that are found by name: a feature's records, before the player's settings are read.
void RegisterFeatureTypes();
