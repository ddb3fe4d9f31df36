#include "engine/app/ScreenSaver.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <dlfcn.h>

void KeepAwake(SDL_Window* window, bool isAwake) {
    if (isAwake != SDL_IsScreenSaverEnabled()) return;
    if (isAwake) return SDL_DisableScreenSaver();
    SDL_EnableScreenSaver();
    // Where the desktop has no service that could be asked, SDL asks the X server, and never takes that back.
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
    void* extension = dlopen("libXss.so.1", RTLD_LAZY);  // SDL may keep it to itself
    const auto suspend = reinterpret_cast<void (*)(Display*, int)>(dlsym(extension, "XScreenSaverSuspend"));
    if (suspend) suspend(info.info.x11.display, False);
}
