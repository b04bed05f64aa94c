/*
 * Runs the program's one tree: each frame takes the time, moves timers, nodes, tweens and tasks
 * on, settles layout and deferred calls, and then destroys what has closed. Nodes that nobody owns
 * go through `_bury` into `_closing` and stay there until `_free`, so bare pointers to them hold
 * through the stages before it. All of this rests on `standing`, which is set before the root
 * enters and cleared at the very end of the destructor.
 */
#include "Platform/Scene/tree.h"

#include <cxxabi.h>

#include <algorithm>
#include <cassert>
#include <cstdlib>
#include <memory>
#include <typeinfo>

#include "Platform/Core/clock.h"
#include "Platform/Core/log.h"

namespace {

Tree* standing = nullptr;

constexpr double STEP = 1.0 / 60;
constexpr int MOST_ROUNDS = 8;

// Its class and name, for the log.
std::string description(const Node& node) {
    const std::unique_ptr<char, decltype(&std::free)> kind(
        abi::__cxa_demangle(typeid(node).name(), nullptr, nullptr, nullptr), &std::free);
    return std::string(kind ? kind.get() : "?") + " \"" + node.name() + "\"";
}

}

Tree& tree() {
    assert(standing);
    return *standing;
}

Tree::Tree(Held<Node> root) {
    assert(!standing);
    standing = this;
    _now = _last = Clock::now();
    if (!root)
        root = make<Node>();
    _root = std::exchange(root._node, nullptr);
    _root->_held = false;
    _root->_enter_tree();
}

// `standing` stays set until the end, so whatever is buried on the way queues in `_closing`
// instead of being deleted amid the work of others. The second `_free` takes what ending the
// activities and dropping the calls has buried.
Tree::~Tree() {
    _root->_close();
    _bury(_root);
    _free();
    // What nodes outside the tree still had to do.
    for (Activities* activities : {&_tasks, &_tweens, &_timers})
        activities->end();
    _deferred.clear();
    _free();
    standing = nullptr;
}

void Tree::_bury(Node* node) {
    if (standing) {
        standing->_closing.push_back(node);
        return;
    }
    node->_end();
    delete node;
}

// With `_last` at 10.00 and `_now` at 10.02, a moment of 10.01 gives 0.01, an older one the whole
// 0.02 and a later one 0.
double Tree::seconds_since(double moment) const {
    return std::max(0.0, _now - std::max(_last, moment));
}

Nodes Tree::group(std::string_view name) {
    const auto found = _groups.find(name);
    return found == _groups.end() ? Nodes() : found->second.list();
}

void Tree::frame() {
    // A frame inside a frame would destroy nodes that are at work.
    assert(!_in_frame);
    _in_frame = true;
    _last = _now;
    _now = Clock::now();
    ++_frames;
    input.emit();
    _timers.go_on();
    _update();
    _step();
    _tweens.go_on();
    _tasks.go_on();
    answers.emit();
    _settle();
    if (_free())
        _settle();
    drawing.emit();
    _in_frame = false;
}

void Tree::_update() {
    const double seconds = std::min(_now - _last, LONGEST_UPDATE);
    for (Roll* roll : {&_updating, &_updating_late})
        for (Node* node : roll->list())
            if (node->_running && node->_updating)
                node->update(seconds);
}

void Tree::_step() {
    // What falls short of a step is kept for the next frame. Starting from 0, a frame of 0.025 s
    // gives one step and leaves about 0.008 s; one capped at 0.1 s gives six.
    _unstepped += std::min(_now - _last, LONGEST_UPDATE);
    for (; _unstepped >= STEP - HAIR; _unstepped -= STEP)
        for (Node* node : _stepping.list())
            if (node->_running && node->_stepping)
                node->step();
}

void Tree::ask_for_layout(Node* who) {
    _layout_asked = true;
    if (_last_round)
        _restless.insert(description(*who));
}

void Tree::_settle() {
    for (int round = 1; _layout_asked || !_deferred.empty(); ++round) {
        if (round > MOST_ROUNDS) {
            _tell_restless();
            break;
        }
        _last_round = round == MOST_ROUNDS;
        // Cleared before the signal, so a listener that asks again gets another round rather than
        // being forgotten.
        if (std::exchange(_layout_asked, false))
            layout.emit();
        // The calls are taken out first: what they defer themselves lands in the emptied
        // `_deferred` and waits for the next round.
        for (const Deferred& call : std::exchange(_deferred, {}))
            if (!call.owner->closing())
                call.function();
    }
    _last_round = false;
    _restless.clear();
}

void Tree::_tell_restless() {
    for (const Deferred& call : _deferred)
        if (!call.owner->closing())
            _restless.insert(description(*call.owner));
    std::string line = "The frame didn't settle; the rest waits for the next one. Still asking:";
    for (const std::string& who : _restless)
        line += " " + who;
    tell_once(line);
}

bool Tree::_free() {
    if (_closing.empty())
        return false;
    // Ending and leaving run code of the nodes, which may close yet others: nothing is destroyed before all have left.
    std::vector<Node*> gone;
    while (!_closing.empty()) {
        const std::vector<Node*> closing = std::exchange(_closing, {});
        gone.insert(gone.end(), closing.begin(), closing.end());
        _release();
        for (Node* node : closing)
            if (node->_in_tree)
                node->_leave_tree();
        // What was put into a closing node meanwhile goes with it.
        _release();
    }
    for (Node* node : gone)
        node->_end();
    for (Node* node : gone)
        delete node;
    // They may have held others.
    _free();
    return true;
}

// Repeats until a pass finds nothing, since ending one thing may start or defer another. `|=`
// doesn't short-circuit, so each pass sweeps all three.
void Tree::_release() {
    bool released = true;
    while (released) {
        released = _drop_deferred();
        for (Activities* activities : {&_tasks, &_tweens, &_timers})
            released |= activities->sweep();
    }
}

// Must run before closing nodes are destroyed, as `owner` is a bare pointer.
bool Tree::_drop_deferred() {
    std::vector<Deferred> kept, dropped;
    for (Deferred& call : _deferred)
        (call.owner->closing() ? dropped : kept).push_back(std::move(call));
    _deferred = std::move(kept);
    return !dropped.empty();
}
