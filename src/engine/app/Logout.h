#pragma once

// Calls this when the X server goes, as when the player logs out. The program ends right afterwards: nothing can be
// drawn any more. On other desktops a lost screen closes the window.
void AtLogout(void (*whatToDo)());
