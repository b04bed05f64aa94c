/*
 * Checks the life of a node: entering, moving, leaving and being freed, and what happens meanwhile
 * to its timers, tweens, tasks, connections and groups. Teller nodes write their hooks into the
 * story, and told() returns and clears it, so expectations are exact sequences since the last
 * call; a bare told() discards what came before. free_later() closes a branch at once, but
 * destruction waits for a frame, so tests look at the tree both before and after one.
 */
#include "Platform/Scene/node.h"

#include "Platform/Scene/task.h"
#include "Platform/Scene/timer.h"
#include "Platform/Scene/tween.h"
#include "Tests/Platform/Scene/stage.h"

namespace {

using node = Stage;

struct Refreshed {
    virtual ~Refreshed() = default;
    virtual void refresh() = 0;
};

// Tells when it is destroyed.
struct Farewell {
    // The node must outlive this object, since the destructor speaks through it. A task that the
    // node itself runs is ended before the node is destroyed.
    Teller* who;
    std::string what;
    ~Farewell() { who->tell(what); }
};

TEST_F(node, is_assembled_once_however_often_it_moves) {
    Node* left = tree.root().add<Node>();
    Node* right = tree.root().add<Node>();
    tree.entered.connect(&tree.root(), [&](Node* entered) { story += "[" + entered->name() + "] "; });

    // Built outside the tree, so assemble waits until add. Then each node assembles and enters,
    // parents first, while the entered signal comes afterwards, from the child up.
    auto page = make<Teller>(story, "page");
    page->add<Teller>(story, "row");
    Teller* it = left->add(std::move(page));
    EXPECT_EQ(told(), "page:assemble page:enter row:assemble row:enter [row] [page] ");

    it->set_mark("scroll", 12);
    // remove() hands over ownership and add() takes it again. Children leave first and enter last,
    // and neither assemble nor the entered signal is repeated.
    right->add(it->remove());
    EXPECT_EQ(told(), "row:leave page:leave page:enter row:enter ");
    EXPECT_EQ(it->parent(), right);
    EXPECT_EQ(it->mark("scroll"), Value(12));
    EXPECT_TRUE(left->children().empty());
}

TEST_F(node, gets_nothing_once_it_is_closing) {
    Teller* page = tree.root().add<Teller>(story, "page");
    Teller* row = page->add<Teller>(story, "row");
    // From here on the row gathers one of each thing that could still call it: group, update,
    // connection, timer, tween, task and deferred call. Closing the page must silence them all.
    row->join_group("rows");
    row->set_updating(true);
    Signal<> pressed;
    pressed.connect(row, [&] { row->tell("pressed"); });
    row->after(0, [row] { row->tell("timer"); });
    row->tween().wait(0.01).call([row] { row->tell("tween"); });
    row->run([row]() -> Task<> {
        const Farewell farewell{row, "task ended"};
        co_await frames(1);
        row->tell("task");
    });
    row->defer([row] { row->tell("deferred"); });
    const Weak<Node> weak = row;
    told();

    // Closing reaches the row through its parent. The row keeps its parent, its weak pointers and
    // its place in the group list, but first() passes over it and the root no longer lists the
    // page.
    page->free_later();
    EXPECT_TRUE(row->closing());
    EXPECT_EQ(weak, row);
    EXPECT_EQ(tree.group("rows").size(), 1u);
    EXPECT_EQ(tree.first<Node>("rows"), nullptr);
    EXPECT_TRUE(tree.root().children().empty());
    EXPECT_EQ(row->parent(), page);
    EXPECT_FALSE(row->remove());
    pressed.emit();
    row->defer([row] { row->tell("deferred too late"); });
    row->run([row]() -> Task<> {
        row->tell("task too late");
        co_return;
    });
    // A closing page still takes ownership, but the newcomer is never assembled and goes down with
    // the page.
    page->add<Teller>(story, "late");
    EXPECT_EQ(told(), "");

    frame();
    // The task's locals go before the leave hooks, while the node is whole. The page's own
    // destructor speaks before its children are destroyed.
    EXPECT_EQ(told(), "row:task ended row:leave page:leave page:destroyed row:destroyed late:destroyed ");
    EXPECT_FALSE(weak);
    EXPECT_TRUE(tree.group("rows").empty());
}

TEST_F(node, can_be_freed_and_taken_out_from_anywhere) {
    // Each of these happens while the tree is in the middle of something with that very node.
    struct Restless : Teller {
        // Bases are initialised before members, so Teller gets its copy of the name before the
        // parameter is moved from.
        Restless(std::string& story, std::string when) : Teller(story, when), when(std::move(when)) {}
        void go(const std::string& now) {
            if (now == when)
                free_later();
            // The result of remove() is dropped here, so nobody holds the node afterwards,
            // although one of its hooks is still running.
            if (now + " out" == when)
                remove();
        }
        void assemble() override { go("assemble"); }
        void enter() override { go("enter"); }
        void leave() override { go("leave"); }
        void update(double) override { go("update"); }
        void visibility_changed() override { go("hidden"); }
        std::string when;
    };
    for (const std::string when : {"assemble", "enter", "leave", "update", "hidden"})
        for (const std::string how : {"", " out"}) {
            Node* holder = tree.root().add<Node>();
            auto page = make<Restless>(story, when + how);
            page->add<Node>();
            page->set_updating(true);
            const Weak<Node> weak = holder->add(std::move(page));
            // Adding brings assemble and enter, this frame the update, hiding the visibility hook,
            // and the removal below leave. Each kind of node thus meets its moment, and the weak
            // pointer tells whether it is already gone.
            frame();
            holder->set_visible(false);
            frame();
            if (weak)
                weak->remove();
            frame();
            EXPECT_FALSE(weak) << when + how;
            EXPECT_EQ(told(), when + how + ":destroyed ");
            EXPECT_TRUE(holder->children().empty());
        }

    Node* list = tree.root().add<Node>();
    for (int i = 0; i < 5; ++i)
        list->add<Node>()->set_name("old");
    // Each round frees the current child and puts a new one in front. The loop must still visit
    // just the five old ones, each once.
    for (Node* child : list->children()) {
        child->free_later();
        list->insert(0, make<Node>())->set_name("new");
    }
    EXPECT_EQ(list->children().size(), 5u);
    EXPECT_EQ(list->child("old"), nullptr);
}

TEST_F(node, waits_in_the_hands_of_its_holder) {
    Teller* page = tree.root().add<Teller>(story, "page");
    page->set_updating(true);
    page->join_group("pages");
    page->after(1, [page] { page->tell("timer"); });
    // Half of the timer's second is used up. It stands still during the 5 s outside the tree, and
    // the rest runs after the return: silent at 0.4, told by 0.6.
    pass(0.5);
    Held<Node> held = page->remove();
    told();
    pass(5);
    // A node outside the tree still gets deferred calls, unlike a closing one, but no updates.
    page->defer([page] { page->tell("deferred"); });
    frame();
    EXPECT_EQ(told(), "page:deferred ");
    EXPECT_TRUE(tree.group("pages").empty());

    page->set_updating(false);
    tree.root().add(std::move(held));
    EXPECT_EQ(tree.group("pages").size(), 1u);
    pass(0.4);
    EXPECT_EQ(told(), "page:enter ");
    pass(0.2);
    EXPECT_EQ(told(), "page:timer ");

    held = page->remove();
    // Freeing does not take the node from its holder: it lives until the handle is emptied.
    page->free_later();
    frame();
    EXPECT_TRUE(held);
    EXPECT_EQ(told(), "page:leave ");
    held = {};
    frame();
    EXPECT_EQ(told(), "page:destroyed ");
}

TEST_F(node, stands_still_when_switched_off_and_goes_on_when_hidden) {
    Node* holder = tree.root().add<Node>();
    Teller* page = holder->add<Teller>(story, "page");
    page->set_updating(true);
    Signal<> pressed;
    pressed.connect(page, [&] { page->tell("pressed"); });
    double moved = 0;
    page->tween().slide(0.0, 1.0, 1, [&](double share) { moved = share; });
    int steps = 0;
    page->run([&steps]() -> Task<> {
        for (;; ++steps)
            co_await frames(1);
    });
    pass(0.5);
    EXPECT_NEAR(moved, 0.5, 1e-6);
    const int steps_before = steps;
    told();

    // Switching off an ancestor halts tweens and tasks, but signals still arrive. Hiding it,
    // further down, halts neither.
    holder->set_switched_off(true);
    EXPECT_EQ(told(), "page:unseen ");
    pass(3);
    pressed.emit();
    EXPECT_EQ(told(), "page:pressed ");
    EXPECT_EQ(steps, steps_before);
    EXPECT_NEAR(moved, 0.5, 1e-6);

    holder->set_switched_off(false);
    holder->set_visible(false);
    EXPECT_EQ(told(), "page:seen page:unseen ");
    EXPECT_TRUE(page->visible());
    pass(0.25);
    EXPECT_NEAR(moved, 0.75, 1e-6);
    // A quarter of a second is 15 frames, with one step of the task in each.
    EXPECT_EQ(steps, steps_before + 15);
}

TEST_F(node, is_updated_after_its_parent_and_in_its_place) {
    Node& root = tree.root();
    for (const char* name : {"a", "b", "c"}) {
        Teller* parent = root.add<Teller>(story, name);
        parent->add<Teller>(story, std::string(name) + "1")->set_updating(true);
        parent->set_updating(true);
    }
    const auto order = [&] {
        told();
        frame();
        std::string names;
        // Cuts the names out of entries like "a1:update "; the marker has 8 characters, so at
        // moves to the start of the next name.
        for (size_t at = 0, end; (end = story.find(":update ", at)) != std::string::npos; at = end + 8)
            names += story.substr(at, end - at) + " ";
        return names;
    };
    EXPECT_EQ(order(), "a a1 b b1 c c1 ");
    root.child("c")->move(0);
    EXPECT_EQ(order(), "c c1 a a1 b b1 ");
    // A late node is updated after all the others, but its child keeps its place: a1 still comes
    // before b.
    root.child("a")->set_late(true);
    root.find("b1")->set_updating(false);
    EXPECT_EQ(order(), "c c1 a1 b a ");
}

TEST_F(node, is_called_in_its_group_if_it_has_the_interface) {
    struct Page : Teller, Refreshed {
        using Teller::Teller;
        void assemble() override { join_group("listeners"); }
        void enter() override {}
        void refresh() override { tell("refresh"); }
    };
    Node& root = tree.root();
    root.add<Page>(story, "first");
    // In the group but without the interface, so the call has to pass over it.
    root.add<Node>()->join_group("listeners");
    Node* last = root.add<Page>(story, "last");
    // Joins last but is called first: a group follows the order of the tree, not of joining.
    root.insert(0, make<Page>(story, "new"));
    const auto call = [&] {
        tree.for_group<Refreshed>("listeners", [](Refreshed& page) { page.refresh(); });
        return told();
    };
    EXPECT_EQ(call(), "new:refresh first:refresh last:refresh ");
    last->move(0);
    EXPECT_EQ(call(), "last:refresh new:refresh first:refresh ");
    EXPECT_EQ(tree.last<Teller>("listeners")->name(), "first");
}

}
