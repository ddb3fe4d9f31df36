#include "engine/app/Logout.h"

#include <X11/Xlib.h>
#include <dlfcn.h>

#include <cstdlib>

namespace {

void (*lastWish)() = nullptr;

// Whoever returns from here is ended by `exit`, which destroys what other threads and the game still use.
int LeaveInPeace(Display*) {
    lastWish();
    std::_Exit(EXIT_SUCCESS);
}

}  // namespace

void AtLogout(void (*whatToDo)()) {
    lastWish = whatToDo;
    const auto set = reinterpret_cast<decltype(&XSetIOErrorHandler)>(dlsym(RTLD_DEFAULT, "XSetIOErrorHandler"));
    if (set) set(LeaveInPeace);
}
