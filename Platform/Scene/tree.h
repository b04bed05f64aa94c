// tree.h
// The one tree of the program, and the frame that moves it.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Platform/Scene/activity.h"
#include "Platform/Scene/node.h"
#include "Platform/Scene/roll.h"

// What the system tells the program as a whole.
enum class Notice { paused, resumed, focus_gained, focus_lost, back, close };

class Tree {
public:
    // Seconds that an update or a motion counts for one frame at most.
    static constexpr double LONGEST_UPDATE = 0.1;

    // Without a root of its own kind it gets a plain one. The root stays as long as the tree.
    explicit Tree(Held<Node> root = {});
    ~Tree();
    Tree(const Tree&) = delete;
    Tree& operator=(const Tree&) = delete;

    Node& root() const { return *_root; }

    // One frame, in this order: `input`, timers, updates, steps, tweens, tasks, `answers`, settling, freeing, settling
    // again if something left, `drawing`. Whoever has something to do in a named stage connects to it.
    void frame();
    Signal<> input;
    Signal<> answers;
    Signal<> drawing;

    // Settling repeats `layout` and then the deferred calls that wait at that moment, until nothing is left to do.
    // Who has something to lay out asks for it, each time anew.
    Signal<> layout;
    void ask_for_layout(Node* who);

    // Once for each node, when it and all that it brought along stands. Runs for thousands: keep listeners quick.
    Signal<Node*> entered;
    Signal<Notice> noticed;

    // The members of a group in tree order, closing ones too.
    Nodes group(std::string_view name);
    // Calls the function for every member that has this interface and isn't closing.
    template <class Interface, class Function>
    void for_group(std::string_view name, Function function);
    // The first or the last such member, or null.
    template <class Interface>
    Interface* first(std::string_view group);
    template <class Interface>
    Interface* last(std::string_view group);

    // How many frames have begun.
    uint64_t frames() const { return _frames; }
    // The real time of this frame that came after the moment (of `Clock::now`).
    double seconds_since(double moment) const;

private:
    friend class Node;
    friend class Roll;
    friend class TaskRun;
    struct Deferred {
        Node* owner;
        std::function<void()> function;
    };

    // For a node that nobody owns any more. Without a tree there is no frame to wait for.
    static void _bury(Node* node);
    void _update();
    void _step();
    void _settle();
    void _tell_restless();
    // Ends all that closing nodes still had to do.
    void _release();
    bool _drop_deferred();
    // Whether there was anything to free.
    bool _free();

    Node* _root = nullptr;
    double _now = 0;
    double _last = 0;
    uint64_t _frames = 0;
    bool _in_frame = false;
    // Counts the changes of order among nodes that stand in the tree.
    uint64_t _moves = 0;

    std::map<std::string, Roll, std::less<>> _groups;
    Roll _updating;
    Roll _updating_late;
    Roll _stepping;
    double _unstepped = 0;

    Activities _timers;
    Activities _tweens;
    Activities _tasks;
    std::vector<Deferred> _deferred;
    bool _layout_asked = false;
    // Who asks in the last round of settling, for the log.
    bool _last_round = false;
    std::set<std::string> _restless;
    std::vector<Node*> _closing;
};

Tree& tree();

template <class Interface, class Function>
void Tree::for_group(std::string_view name, Function function) {
    for (Node* node : group(name))
        if (!node->closing())
            if (auto* member = dynamic_cast<Interface*>(node))
                function(*member);
}

template <class Interface>
Interface* Tree::first(std::string_view name) {
    for (Node* node : group(name))
        if (!node->closing())
            if (auto* member = dynamic_cast<Interface*>(node))
                return member;
    return nullptr;
}

template <class Interface>
Interface* Tree::last(std::string_view name) {
    const Nodes members = group(name);
    for (size_t i = members.size(); i-- > 0;)
        if (!members[i]->closing())
            if (auto* member = dynamic_cast<Interface*>(members[i]))
                return member;
    return nullptr;
}
