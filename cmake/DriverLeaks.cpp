// These tests open the engine's window, and the driver behind it doesn't free all its memory.
extern "C" const char* __asan_default_options() { return "detect_leaks=0"; }
