// What every test program has: the folder that it tests, and how the address sanitizer runs in it.
#include "Tests/house.h"

const std::string HOUSE = HOUSE_FOLDER;

// The sanitizer guesses where a graphics driver keeps its thread's variables,
// and a wrong guess ends the search for leaks with a crash: so it leaves them out.
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

// A driver that draws without a card sometimes loses a picture that it was about to draw when the program ended.
extern "C" const char* __lsan_default_suppressions() {
    // By its names in several releases.
    return "leak:swrast_dri.so\nleak:libgallium\nleak:libEGL_mesa";
}
