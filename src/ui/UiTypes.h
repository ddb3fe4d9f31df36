#pragma once

// Makes the described classes of the user interface known by name.
void RegisterUiTypes();
