// node.h
// What every screen, control, service and thing of the 3D world is: a named place in the tree with a life of its own.
//
// A parent owns its children. Set a node's fields before it enters the tree; it makes its children in `assemble`.
// Nothing destroys a node but the end of a frame after `free_later`, so a pointer is good until then;
// whoever keeps one for longer keeps a `Weak`.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Scene/held.h"
#include "Platform/Scene/nodes.h"
#include "Platform/Scene/signal.h"
#include "Platform/Scene/weak.h"

class Timer;
class Tween;

class Node : public Mortal {
public:
    Node();

    // Any text; may occur twice.
    const std::string& name() const { return _name; }
    void set_name(std::string name) { _name = std::move(name); }

    // The family. A closing child is listed no more, though it still knows its parent.
    Node* parent() const { return _parent; }
    Nodes children() const { return _children; }
    // The new child, for whoever wants to keep it.
    template <class Kind>
    Kind* add(Held<Kind> child) {
        return insert(_children.size(), std::move(child));
    }
    template <class Kind, class... Arguments>
    Kind* add(Arguments&&... arguments) {
        return add(make<Kind>(std::forward<Arguments>(arguments)...));
    }
    template <class Kind>
    Kind* insert(size_t index, Held<Kind> child) {
        Kind* node = std::exchange(child._node, nullptr);
        if (node)
            _insert(index, node);
        return node;
    }
    // Its place among its siblings.
    size_t index() const;
    void move(size_t index);
    // Takes it out at once, alive, to be added elsewhere: `shelf->add(page->remove())`. Empty for a closing node,
    // which can't be saved.
    Held<Node> remove();
    // It and all below get no call from now on; at the end of the frame their tasks end, they leave and are destroyed.
    void free_later();
    // Frees all children.
    void clear();

    // The first child, or the first node anywhere below, of that name and kind; null if there is none.
    template <class Kind = Node>
    Kind* child(std::string_view name) const;
    template <class Kind = Node>
    Kind* find(std::string_view name) const;
    // The nearest of that kind above.
    template <class Kind>
    Kind* above() const;
    // Whether it is that node or stands somewhere below it.
    bool within(const Node* other) const;

    // A node in the tree runs unless it, or one above it, is switched off or closing: it gets updates, input and
    // drawing, and its timers, tweens and tasks go on. Signals and deferred calls always reach it.
    bool in_tree() const { return _in_tree; }
    bool running() const { return _running; }
    bool switched_off() const { return _switched_off; }
    void set_switched_off(bool off);
    // A hidden node goes on, unseen.
    bool visible() const { return _visible; }
    void set_visible(bool visible);
    // Running, and neither it nor one above it hidden.
    bool visible_in_tree() const { return _seen; }

    // Who gets `update` and `step`; late ones are updated after all others.
    void set_updating(bool updating);
    void set_stepping(bool stepping);
    void set_late(bool late);

    // Named values for whoever wants to leave a note on a node; null takes one away.
    const Value& mark(std::string_view name) const { return _marks[name]; }
    void set_mark(std::string_view name, Value value);

    // Groups count a node only while it stands in the tree; see `tree().group`.
    void join_group(std::string_view name);
    void leave_group(std::string_view name);
    bool in_group(std::string_view name) const;

    // Calls the function at the end of this frame, once the layout is settled.
    void defer(std::function<void()> function);
    // Once, or again and again: "timer.h".
    Timer after(double seconds, std::function<void()> function);
    Timer every(double seconds, std::function<void()> function);
    // A new, still empty motion: "tween.h".
    Tween tween();
    // Starts a task: "task.h".
    template <class Function, class... Arguments>
    auto run(Function function, Arguments... arguments);

    // Emitted whenever it leaves the tree.
    Signal<> left_tree;

protected:
    virtual ~Node();

    // Once in its life, on its first entry: makes its children and joins its groups.
    virtual void assemble() {}
    // On every entry, the first one after `assemble`; parents before the children that they bring along.
    virtual void enter() {}
    // On every exit, children before parents; all is still in its place.
    virtual void leave() {}
    // Once a frame, with the seconds since the last one, at most 0.1.
    virtual void update(double /*seconds*/) {}
    // 60 times a second.
    virtual void step() {}
    // `visible_in_tree` changed while it stands in the tree.
    virtual void visibility_changed() {}
    // A child came, went, moved, was hidden or shown.
    virtual void children_changed() {}

private:
    friend class Tree;
    template <class Kind>
    friend class Held;

    Timer _count_down(double seconds, bool repeats, std::function<void()> function);
    void _insert(size_t index, Node* child);
    void _detach();
    void _let_go();
    // On every entry, before all else: for the kinds of node that later folders add.
    virtual void _arrive() {}
    void _enter_tree();
    void _leave_tree();
    void _enlist(bool present);
    void _close();
    void _end();
    // Finds out anew who runs and who is seen, from here down.
    void _refresh();
    void _refresh(std::vector<Node*>& seen_or_hidden);

    std::string _name;
    Node* _parent = nullptr;
    Nodes _children;
    Value _marks;
    std::vector<std::string> _groups;
    bool _held = true;
    bool _in_tree = false;
    bool _assembled = false;
    bool _entered = false;
    bool _leaving = false;
    bool _running = false;
    bool _seen = false;
    bool _switched_off = false;
    bool _visible = true;
    bool _updating = false;
    bool _stepping = false;
    bool _late = false;
};

template <class Kind>
Kind* Node::child(std::string_view name) const {
    for (Node* node : _children)
        if (node->_name == name)
            if (auto* found = dynamic_cast<Kind*>(node))
                return found;
    return nullptr;
}

template <class Kind>
Kind* Node::find(std::string_view name) const {
    for (Node* node : _children) {
        if (node->_name == name)
            if (auto* found = dynamic_cast<Kind*>(node))
                return found;
        if (Kind* found = node->find<Kind>(name))
            return found;
    }
    return nullptr;
}

template <class Kind>
Kind* Node::above() const {
    for (Node* node = _parent; node; node = node->_parent)
        if (auto* found = dynamic_cast<Kind*>(node))
            return found;
    return nullptr;
}
