// For programs that look for leaks and open the engine's window. The driver behind it frees some of its memory only when
// the program ends; as long as nobody closes its library, that doesn't count as lost.
extern "C" int dlclose(void*) { return 0; }
