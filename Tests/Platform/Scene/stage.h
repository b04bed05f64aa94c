// stage.h
// For tests of all that lives in the tree: a tree whose time the test moves, and nodes that tell what they do.
#pragma once
#include <gtest/gtest.h>

#include <string>

#include "Platform/Core/clock.h"
#include "Platform/Scene/tree.h"

struct HeldClock {
    HeldClock() { Clock::hold(); }
    ~HeldClock() { Clock::let_go(); }
};

class Stage : public testing::Test {
protected:
    // Frames of 1/60 s, as on a quiet device.
    void pass(double seconds) {
        for (int frames = static_cast<int>(seconds * 60 + 0.5); frames > 0; --frames)
            frame();
    }
    void frame(double seconds = 1.0 / 60) {
        Clock::move(seconds);
        tree.frame();
    }
    // What was told since the last question.
    std::string told() { return std::exchange(story, {}); }

    std::string story;
    HeldClock clock;
    Tree tree;
};

// Tells "name:what " for each hook that it gets.
class Teller : public Node {
public:
    Teller(std::string& story, std::string name) : _story(story) { set_name(std::move(name)); }
    ~Teller() override { tell("destroyed"); }

    void tell(const std::string& what) { _story += name() + ":" + what + " "; }

protected:
    void assemble() override { tell("assemble"); }
    void enter() override { tell("enter"); }
    void leave() override { tell("leave"); }
    void update(double) override { tell("update"); }
    void visibility_changed() override { tell(visible_in_tree() ? "seen" : "unseen"); }

private:
    std::string& _story;
};
