/*
 * Checks what one frame of the tree does: deferred calls run in rounds with layout between them, a
 * page that never settles is cut off, and time is cut up into even steps. Lambdas append to the
 * fixture's story, which told() hands back, so the order of events shows as text.
 */
#include "Platform/Scene/tree.h"

#include "Tests/Platform/Scene/stage.h"

namespace {

using tree_frame = Stage;

// Both outer calls are already waiting when the first one runs, so "third" comes a round later,
// after the layout asked for.
TEST_F(tree_frame, settles_by_layout_and_the_calls_that_wait) {
    Node* page = tree.root().add<Node>();
    tree.layout.connect(page, [&] { story += "layout "; });
    page->defer([&, page] {
        story += "first ";
        tree.ask_for_layout(page);
        page->defer([&] { story += "third "; });
    });
    page->defer([&] { story += "second "; });
    frame();
    EXPECT_EQ(told(), "first second layout third ");
}

TEST_F(tree_frame, goes_on_when_somebody_never_settles) {
    Node* page = tree.root().add<Node>();
    // The log tells a line only once, and tests may run more than once.
    static int runs = 0;
    const std::string name = "page " + std::to_string(++runs);
    page->set_name(name);
    int rounds = 0;
    // Puts itself off anew in each round. A frame gives up after 8, and the next one takes up the
    // call still waiting, hence 16.
    std::function<void()> again = [&] {
        ++rounds;
        page->defer(again);
    };
    page->defer(again);
    testing::internal::CaptureStderr();
    frame();
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_EQ(rounds, 8);
    EXPECT_NE(log.find("Node \"" + name + "\""), std::string::npos) << log;
    frame();
    EXPECT_EQ(rounds, 16);
}

TEST_F(tree_frame, settles_again_after_something_left) {
    Node* page = tree.root().add<Node>();
    Node* window = page->add<Node>();
    // The window leaves inside the frame, and what is deferred at that moment must still run in
    // the same frame.
    window->left_tree.connect(page, [&] { page->defer([&] { story += "window left "; }); });
    window->free_later();
    frame();
    EXPECT_EQ(told(), "window left ");
}

TEST_F(tree_frame, counts_long_frames_short_and_steps_evenly) {
    struct Body : Node {
        void update(double seconds) override { longest = std::max(longest, seconds); }
        void step() override { ++steps; }
        double longest = 0;
        int steps = 0;
    };
    Body* body = tree.root().add<Body>();
    body->set_updating(true);
    body->set_stepping(true);
    for (int i = 0; i < 30; ++i)
        frame(1.0 / 30);
    // 30 frames of 1/30 s make one second and thus 60 steps; the 20 s frame counts as 0.1 s and
    // brings 6 more.
    EXPECT_EQ(body->steps, 60);
    frame(20);
    EXPECT_EQ(body->longest, 0.1);
    EXPECT_EQ(body->steps, 66);
}

}
