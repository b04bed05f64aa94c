#include "Platform/Scene/node.h"

#include <algorithm>
#include <cassert>

#include "Platform/Scene/tree.h"

Node::Node() = default;

// All that is left of it by now is closing, and nobody finds it any more.
Node::~Node() {
    for (Node* child : _children)
        delete child;
}

size_t Node::index() const {
    return _parent ? _parent->_children.find(this) : 0;
}

bool Node::within(const Node* other) const {
    const Node* node = this;
    while (node && node != other)
        node = node->_parent;
    return node;
}

void Node::_insert(size_t index, Node* child) {
    assert(!within(child));
    child->_held = false;
    if (child->closing()) {
        Tree::_bury(child);
        return;
    }
    child->_parent = this;
    std::vector<Node*>& children = _children.change();
    children.insert(children.begin() + static_cast<std::ptrdiff_t>(std::min(index, children.size())), child);
    if (closing())
        child->_close();
    else if (_in_tree && !_leaving)
        child->_enter_tree();
    children_changed();
}

void Node::_detach() {
    std::vector<Node*>& siblings = _parent->_children.change();
    siblings.erase(std::find(siblings.begin(), siblings.end(), this));
}

void Node::move(size_t index) {
    if (!_parent || closing())
        return;
    const size_t from = this->index();
    const size_t to = std::min(index, _parent->_children.size() - 1);
    if (from == to)
        return;
    _detach();
    std::vector<Node*>& siblings = _parent->_children.change();
    siblings.insert(siblings.begin() + static_cast<std::ptrdiff_t>(to), this);
    if (_in_tree)
        ++tree()._moves;
    _parent->children_changed();
}

Held<Node> Node::remove() {
    if (!_parent || closing() || _leaving)
        return {};
    if (_in_tree)
        _leave_tree();
    // Whoever heard of its leaving may have freed it, taken it already or put it back.
    if (!_parent || closing() || _in_tree)
        return {};
    _detach();
    Node* parent = std::exchange(_parent, nullptr);
    _held = true;
    parent->children_changed();
    return Held<Node>(this);
}

void Node::free_later() {
    if (closing() || (!_parent && !_held))
        return;
    _close();
    // A held node stays until it is let go.
    if (_held)
        return;
    _detach();
    _parent->children_changed();
    Tree::_bury(this);
}

void Node::clear() {
    for (Node* child : children())
        child->free_later();
}

void Node::_let_go() {
    _held = false;
    _close();
    Tree::_bury(this);
}

void Node::_close() {
    _close_life();
    _running = _seen = false;
    for (Node* child : _children)
        child->_close();
}

void Node::_end() {
    _end_life();
    for (Node* child : _children)
        child->_end();
}

void Node::_enter_tree() {
    _in_tree = true;
    _running = !_switched_off && (!_parent || _parent->_running);
    _seen = _running && _visible && (!_parent || _parent->_seen);
    _enlist(true);
    _arrive();
    // Each of these steps may take it out again, or free it.
    const bool first = !std::exchange(_assembled, true);
    if (first)
        assemble();
    if (!_in_tree || closing() || _entered)
        return;
    _entered = true;
    enter();
    for (Node* child : children())
        if (_in_tree && child->_parent == this && !child->_in_tree && !child->closing())
            child->_enter_tree();
    if (first && _in_tree && !closing())
        tree().entered.emit(this);
}

void Node::_leave_tree() {
    // Each of these steps may take out one above, and with it all that is still to do here.
    _leaving = true;
    const Nodes children = _children;
    for (size_t i = children.size(); _leaving && i-- > 0;)
        if (children[i]->_parent == this && children[i]->_in_tree)
            children[i]->_leave_tree();
    if (_leaving && std::exchange(_entered, false))
        leave();
    if (_leaving)
        left_tree.emit();
    if (!_leaving)
        return;
    _enlist(false);
    _in_tree = _running = _seen = _leaving = false;
}

// Its places on the lists of those that stand in the tree.
void Node::_enlist(bool present) {
    const auto change = [&](Roll& roll) { present ? roll.add(this) : roll.remove(this); };
    if (_updating)
        change(_late ? tree()._updating_late : tree()._updating);
    if (_stepping)
        change(tree()._stepping);
    for (const std::string& group : _groups)
        change(tree()._groups[group]);
}

void Node::set_switched_off(bool off) {
    if (off == _switched_off)
        return;
    _switched_off = off;
    _refresh();
}

void Node::set_visible(bool visible) {
    if (visible == _visible)
        return;
    _visible = visible;
    _refresh();
}

void Node::_refresh() {
    if (closing())
        return;
    if (_in_tree) {
        std::vector<Node*> changed;
        _refresh(changed);
        for (Node* node : changed)
            if (node->_in_tree && !node->closing())
                node->visibility_changed();
    }
    if (_parent)
        _parent->children_changed();
}

void Node::_refresh(std::vector<Node*>& seen_or_hidden) {
    const bool runs = _in_tree && !_switched_off && (!_parent || _parent->_running);
    const bool seen = runs && _visible && (!_parent || _parent->_seen);
    if (runs == _running && seen == _seen)
        return;
    if (seen != _seen)
        seen_or_hidden.push_back(this);
    _running = runs;
    _seen = seen;
    for (Node* child : _children)
        child->_refresh(seen_or_hidden);
}

void Node::set_updating(bool updating) {
    if (updating == _updating)
        return;
    _updating = updating;
    if (!_in_tree)
        return;
    Roll& roll = _late ? tree()._updating_late : tree()._updating;
    updating ? roll.add(this) : roll.remove(this);
}

void Node::set_late(bool late) {
    if (late == _late)
        return;
    const bool updating = _updating;
    set_updating(false);
    _late = late;
    set_updating(updating);
}

void Node::set_stepping(bool stepping) {
    if (stepping == _stepping)
        return;
    _stepping = stepping;
    if (_in_tree)
        stepping ? tree()._stepping.add(this) : tree()._stepping.remove(this);
}

void Node::set_mark(std::string_view name, Value value) {
    if (value.is_null())
        _marks.remove(name);
    else
        _marks.set(name, std::move(value));
}

bool Node::in_group(std::string_view name) const {
    return std::find(_groups.begin(), _groups.end(), name) != _groups.end();
}

void Node::join_group(std::string_view name) {
    if (in_group(name))
        return;
    _groups.emplace_back(name);
    if (_in_tree)
        tree()._groups[_groups.back()].add(this);
}

void Node::leave_group(std::string_view name) {
    if (std::erase(_groups, name) > 0 && _in_tree)
        tree()._groups[std::string(name)].remove(this);
}

void Node::defer(std::function<void()> function) {
    if (!closing())
        tree()._deferred.push_back({this, std::move(function)});
}
