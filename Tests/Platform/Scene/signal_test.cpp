/*
 * Checks that a signal bears changes made by its own listeners, and that a connection ends with
 * the listener or the emitter. Each case emits twice: the first shows what a change does to the
 * running emission, the second what it leaves behind.
 */
#include "Platform/Scene/signal.h"

#include "Tests/Platform/Scene/stage.h"

namespace {

// Gives a connection an owner whose end the signal can notice.
struct Ear : Mortal {};

TEST(signal, bears_every_change_while_it_is_emitted) {
    struct Case {
        const char* what;
        std::function<void(Signal<int>&, Ear&, std::string&)> change;
        const char* first;
        const char* second;
    };
    const auto late = [](std::string& heard) { return [&heard](int) { heard += "late "; }; };
    const Case cases[] = {
        {"nothing", [](auto&, auto&, auto&) {}, "a b ", "a b "},
        {"one more", [&](auto& s, auto& ear, auto& heard) { s.once(&ear, late(heard)); }, "a b ", "a b late "},
        {"cut the next", [](auto& s, auto& ear, auto&) { s.cut(&ear); }, "a ", "a "},
        {"only another", [&](auto& s, auto& ear, auto& heard) { s.only(&ear, late(heard)); }, "a ", "late "},
        {"emit inside",
         [](auto& s, auto&, auto& heard) {
             if (heard == "a ")
                 s.emit(2);
         },
         "a a b b ", "a b "},
    };
    for (const Case& c : cases) {
        Ear self, ear;
        std::string heard;
        Signal<int> signal;
        signal.connect(&self, [&](int) {
            heard += "a ";
            // A listener added here is not heard in the running emission, while one that is cut
            // goes silent at once.
            c.change(signal, ear, heard);
        });
        signal.connect(&ear, [&] { heard += "b "; });
        signal.emit(1);
        // Five blanks stay behind so that "emit inside" no longer finds exactly "a " and does not
        // emit again; substr(5) drops them.
        EXPECT_EQ(std::exchange(heard, "     "), c.first) << c.what;
        signal.emit(1);
        EXPECT_EQ(heard.substr(5), c.second) << c.what;
    }
}

TEST(signal, ends_with_either_side) {
    Ear self;
    int heard = 0;
    Signal<> signal;
    {
        Ear ear;
        signal.connect(&ear, [&] { ++heard; });
    }
    signal.emit();
    EXPECT_EQ(heard, 0);

    // The emitter goes in the middle of its own emission, and what was to come isn't told any more.
    auto dying = std::make_unique<Signal<std::string>>();
    std::string last_words;
    dying->connect(&self, [&](const std::string& words) {
        // Destroys the signal whose call is running. The argument is read afterwards, so it must
        // not go with the signal.
        dying.reset();
        last_words = words;
    });
    dying->connect(&self, [&] { ++heard; });
    dying->emit("a text too long to be kept in place");
    EXPECT_EQ(last_words, "a text too long to be kept in place");
    EXPECT_EQ(heard, 0);
}

}
