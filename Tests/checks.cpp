// What every test program has: the folder that it tests, what ends a test, and how the address sanitizer runs in it.
#include <gtest/gtest.h>

#include <exception>
#include <thread>

#include "Platform/Core/clock.h"
#include "Tests/house.h"

const std::string HOUSE = HOUSE_FOLDER;

namespace {

// A failed ASSERT by itself only leaves its function. When that is called by the test, the rest would go on with what
// isn't there, and the crash would take all later tests with it: so it ends the whole test. Only a thread of its own
// and a destructor can't be left that way. What the game itself calls back, such as a task, has to do with EXPECT.
class WholeTest : public testing::EmptyTestEventListener {
    void OnTestPartResult(const testing::TestPartResult& result) override {
        if (result.fatally_failed() && std::this_thread::get_id() == _thread && std::uncaught_exceptions() == 0)
            throw testing::AssertionException(result);
    }
    // It may have held the clock.
    void OnTestEnd(const testing::TestInfo&) override { Clock::let_go(); }

    const std::thread::id _thread = std::this_thread::get_id();
};

const bool ends_whole_tests = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new WholeTest);
    return true;
}();

}

// The sanitizer guesses where a graphics driver keeps its thread's variables,
// and a wrong guess ends the search for leaks with a crash: so it leaves them out.
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

// A driver that draws without a card sometimes loses a picture that it was about to draw when the program ended; and
// where there is a display but no session bus, SDL's question for one leaves its answer behind.
extern "C" const char* __lsan_default_suppressions() {
    // By its names in several releases.
    return "leak:swrast_dri.so\nleak:libgallium\nleak:libEGL_mesa\nleak:libdbus";
}
