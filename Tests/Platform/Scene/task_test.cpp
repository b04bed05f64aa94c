/*
 * Checks coroutines that a node runs: waiting for signals, time, frames, other tasks and work on
 * another thread, and being ended while they wait. A task runs at once up to its first wait and
 * goes on within a frame of the tree, so nothing moves until a test calls frame() or pass().
 */
#include "Platform/Scene/task.h"

#include <thread>

#include "Platform/Scene/tween.h"
#include "Platform/Scene/work.h"
#include "Tests/Platform/Scene/stage.h"

namespace {

using task = Stage;

TEST_F(task, goes_on_in_its_stage_with_what_it_was_given) {
    Node* page = tree.root().add<Node>();
    Signal<std::string, int> answered;
    // A coroutine reaches its captures through the closure and takes name by reference. Both are
    // read again after the waits, when the caller's temporaries are gone, so run() has to keep
    // them.
    const auto talk = [&, greeting = std::string("good evening, traveller")](const std::string& name) -> Task<> {
        story += greeting + " " + name + "; ";
        const auto answer = co_await next(answered);
        story += std::get<0>(*answer) + "; ";
        co_await seconds(0.5);
        story += greeting + " again " + name;
    };
    page->run(talk, std::string("with a name that needs room of its own"));
    EXPECT_EQ(told(), "good evening, traveller with a name that needs room of its own; ");
    answered.emit("what do you want", 1);
    // The first emission only settles the answer, and the task resumes in the next frame. This
    // second one finds nobody waiting and is lost.
    answered.emit("go away", 2);
    EXPECT_EQ(told(), "");
    frame();
    EXPECT_EQ(told(), "what do you want; ");
    pass(0.4);
    EXPECT_EQ(told(), "");
    pass(0.1);
    EXPECT_EQ(told(), "good evening, traveller again with a name that needs room of its own");
}

Task<int> sum(int to) {
    int all = 0;
    for (int i = 1; i <= to; ++i)
        all += co_await [](int number) -> Task<int> { co_return number; }(i);
    co_return all;
}

Task<int> slow_sum(int to) {
    co_await frames(2);
    co_return co_await sum(to);
}

TEST_F(task, gives_its_result_to_whoever_waits) {
    Node* service = tree.root().add<Node>();
    Node* page = tree.root().add<Node>();
    // So many calls in a row would fill the stack if each stood on the one before.
    const Running<int> sums[] = {service->run(sum, 50000), service->run(slow_sum, 3), service->run(slow_sum, 4)};
    // The tasks refer to the elements of sums, so the array has to outlive their waiting.
    for (const Running<int>& running : sums)
        page->run([&]() -> Task<> {
            const std::optional<int> result = co_await running;
            story += result ? std::to_string(*result) + " " : "nothing ";
        });
    // A copy of the handle stops the same task, and whoever awaits it gets an empty result. That
    // comes before the 6, since slow_sum(3) still has two frames to wait.
    Running<int>(sums[2]).stop();
    pass(0.1);
    EXPECT_EQ(told(), "1250025000 nothing 6 ");
}

TEST_F(task, learns_that_nothing_will_come_any_more) {
    struct Service : Node {
        Signal<> changed;
        Signal<int> failed;
    };
    Service* service = tree.root().add<Service>();
    Node* page = tree.root().add<Node>();
    const auto wait = [&](auto* signal) -> Task<> {
        const auto heard = co_await next(*signal);
        story += heard ? "heard " : "nothing ";
    };
    page->run(wait, &service->changed);
    page->run(wait, &service->failed);
    page->run([&]() -> Task<> { story += co_await service->tween().wait(9) ? "moved " : "stopped "; });
    // Cutting the connections ends the wait with nothing, though the signal itself lives on.
    service->failed.cut_all();
    frame();
    EXPECT_EQ(told(), "nothing ");
    service->free_later();
    pass(0.1);
    EXPECT_EQ(told(), "stopped nothing ");
}

TEST_F(task, is_destroyed_where_it_waits) {
    struct Note {
        std::string& story;
        const char* what;
        ~Note() { story += what; }
    };
    Signal<> never;
    const auto inner = [&]() -> Task<> {
        const Note note{story, "inner "};
        (void)co_await next(never);
        story += "never ";
    };
    const auto outer = [&]() -> Task<> {
        const Note note{story, "outer "};
        co_await inner();
        story += "never ";
    };
    Node* page = tree.root().add<Node>();
    Running<> waiting = page->run(outer);
    // Stopping the outer task also destroys the inner one it waits for, and the innermost locals
    // go first. The emission after it must find no one.
    waiting.stop();
    never.emit();
    frame();
    EXPECT_EQ(told(), "inner outer ");

    // A task may free its own node, or stop itself, and is done with the next wait.
    page->run([&, page]() -> Task<> {
        const Note note{story, "freed "};
        // The task runs on to its next wait and is destroyed there, so the line after that wait is
        // not reached.
        page->free_later();
        co_await frames(1);
        story += "never ";
    });
    pass(0.1);
    EXPECT_EQ(told(), "freed ");
    never.emit();
}

TEST_F(task, leaves_slow_work_to_others) {
    Node* page = tree.root().add<Node>();
    const auto here = std::this_thread::get_id();
    // Starts as this thread, so the comparison at the end fails if the work ran here or not at
    // all.
    std::thread::id there = here;
    page->run([&]() -> Task<> {
        const std::string text = co_await work(
            [&there](const std::string& text) {
                there = std::this_thread::get_id();
                return text + text;
            },
            std::string("ab"));
        story += text;
    });
    // The work takes real time, which the held clock does not move. So this sleeps between frames
    // and gives up after 5000 rounds.
    for (int i = 0; i < 5000 && story.empty(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        frame();
    }
    EXPECT_EQ(told(), "abab");
    EXPECT_NE(there, here);

    // Whoever asked may be gone before the work is done.
    for (int i = 0; i < 20; ++i) {
        Node* guest = tree.root().add<Node>();
        guest->run([]() -> Task<> {
            co_await work([] { std::this_thread::sleep_for(std::chrono::milliseconds(1)); });
            ADD_FAILURE();
        });
        // Freed while the work may still be running: its end must not resume the task, or
        // ADD_FAILURE would be reached.
        guest->free_later();
    }
    frame();
}

}
