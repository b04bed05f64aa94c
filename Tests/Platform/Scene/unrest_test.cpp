// Nodes that do anything to one another at any moment, for many frames: nothing may break, and all must stay true.
#include "Platform/Core/random.h"
#include "Platform/Scene/task.h"
#include "Platform/Scene/timer.h"
#include "Tests/Platform/Scene/stage.h"

namespace {

class Restless;

// What the nodes share. They keep a reference to it and may act while they leave, so it has to
// outlive them; the test therefore declares it before the tree.
struct Crowd {
    Random random{1};
    std::vector<Weak<Restless>> all;
    std::vector<Held<Node>> held;
    // How many acts are left in this frame. An act calls hooks that act again, so without this
    // bound the nesting might never end.
    int budget = 0;

    Restless* any();
    void act();
};

class Restless : public Node {
public:
    explicit Restless(Crowd& crowd) : _crowd(crowd) {
        crowd.all.push_back(this);
        set_updating(crowd.random.chance(0.5));
        set_late(crowd.random.chance(0.2));
    }

    Signal<> called;
    // One up on entering, one down on leaving: a node that entered twice would show as 2.
    int entries = 0;

protected:
    void assemble() override {
        join_group("restless");
        _crowd.act();
    }
    void enter() override {
        EXPECT_TRUE(in_tree() && !closing());
        ++entries;
        _crowd.act();
    }
    void leave() override {
        EXPECT_TRUE(in_tree());
        --entries;
        _crowd.act();
    }
    void update(double) override {
        EXPECT_TRUE(running());
        _crowd.act();
    }
    void visibility_changed() override { _crowd.act(); }
    void children_changed() override { _crowd.act(); }

private:
    Crowd& _crowd;
};

// Dead entries met on the way are thrown out. Gives nullptr when nobody is left or when 20 tries
// found only dead ones.
Restless* Crowd::any() {
    for (int tries = 0; tries < 20 && !all.empty(); ++tries) {
        const size_t index = static_cast<size_t>(random.whole(0, static_cast<int64_t>(all.size()) - 1));
        if (Restless* found = all[index].get())
            return found;
        all.erase(all.begin() + static_cast<std::ptrdiff_t>(index));
    }
    return nullptr;
}

// Both picks may be the same node. Calls that wait for later capture the crowd, and case 13 a weak
// reference too, but no bare pointer to a node, which could be gone by then.
void Crowd::act() {
    Restless* one = any();
    Restless* other = any();
    if (--budget < 0 || !one || !other)
        return;
    switch (random.whole(0, 14)) {
        case 0:
            one->free_later();
            break;
        case 1:
            one->remove();
            break;
        case 2:
            held.push_back(one->remove());
            break;
        case 3:
            // The other may stand inside the branch just taken out. Inserting there would make a
            // ring, so in that case the branch is dropped.
            if (Held<Node> found = one->remove(); found && !other->within(found.get()))
                other->insert(static_cast<size_t>(random.whole(0, 3)), std::move(found));
            break;
        case 4:
            if (!held.empty() && held.back() && !one->within(held.back().get())) {
                // Taken out of held before add(), whose hooks act again and may push to or pop the
                // same vector.
                Held<Node> node = std::move(held.back());
                held.pop_back();
                one->add(std::move(node));
            }
            break;
        case 5:
            one->move(static_cast<size_t>(random.whole(0, 5)));
            break;
        case 6:
            one->set_visible(!one->visible());
            break;
        case 7:
            one->set_switched_off(!one->switched_off());
            break;
        case 8:
            one->set_late(random.chance(0.5));
            break;
        case 9:
            one->called.connect(other, [this] { act(); });
            break;
        case 10:
            one->called.emit();
            break;
        case 11:
            one->after(random.real(0, 0.1), [this] { act(); });
            break;
        case 12:
            one->defer([this] { act(); });
            break;
        case 13:
            one->run([this, voice = Weak<Restless>(other)]() -> Task<> {
                // A node outside the tree that lives as long as the task, so the end of the task
                // lets go of a node as well.
                const Held<Node> luggage = make<Restless>(*this);
                while (voice && co_await next(voice->called))
                    act();
            });
            break;
        default:
            one->add<Restless>(*this);
    }
}

TEST(unrest, breaks_nothing) {
    const HeldClock clock;
    Crowd crowd;
    Tree tree;
    for (int i = 0; i < 200; ++i) {
        // Set before the crowd is topped up: newcomers act and may remove others, so the loop up
        // to 60 is sure to end only because the acts run out.
        crowd.budget = 600;
        std::erase_if(crowd.all, [](const Weak<Restless>& weak) { return !weak; });
        while (tree.root().children().size() < 60)
            tree.root().add<Restless>(crowd);
        if (crowd.held.size() > 40)
            crowd.held.clear();
        Clock::move(1.0 / 60);
        tree.frame();

        // Closing nodes count here while they are in the tree, as the group still lists them, but
        // the rules below skip them.
        size_t standing = 0;
        for (const Weak<Restless>& weak : crowd.all) {
            const Restless* it = weak.get();
            if (!it)
                continue;
            standing += it->in_tree();
            if (it->closing())
                continue;
            const Node* parent = it->parent();
            ASSERT_EQ(it->in_tree(), parent && parent->in_tree());
            // Reads the parent only when the node is in the tree, and the line before has shown
            // that it then has one.
            ASSERT_EQ(it->running(), it->in_tree() && parent->running() && !it->switched_off());
            ASSERT_EQ(it->visible_in_tree(), it->running() && parent->visible_in_tree() && it->visible());
            ASSERT_EQ(it->entries, it->in_tree() ? 1 : 0);
        }
        ASSERT_EQ(tree.group("restless").size(), standing);
    }
}

}
