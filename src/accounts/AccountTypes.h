#pragma once

// Makes the described classes of this room known by name.
void RegisterAccountTypes();
