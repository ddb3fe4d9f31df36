// For programs that look for leaks and open the engine's window. The driver behind it frees some of its memory only
// when the program ends; as long as nobody closes its library, that doesn't count as lost.
extern "C" int dlclose(void*) { return 0; }

// The library that knows the fonts of the computer keeps its settings where the search for leaks doesn't see them.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig"; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
