#pragma once

// Adds the classes that are found by name: views, and the records that are kept.
void RegisterSeasonPassTypes();
