#pragma once

// Makes the described classes of all rooms known by name. The first thing that a program does.
void RegisterGameTypes();
