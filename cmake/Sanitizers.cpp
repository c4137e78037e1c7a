// Part of every program that is built with the sanitizers, however it is started.

// Else the search for leaks may crash at the end, once a graphics driver was loaded.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }

// The graphics driver keeps a few bytes of its own until the program ends.
extern "C" const char* __lsan_default_suppressions() { return "leak:libgallium"; }
