/*
 * Keeps a signal's listeners in a singly linked list that may change while it is being walked.
 * Cutting only marks a listener; `_sweep` unlinks and destroys the marked ones, and puts that off
 * while a `Walk` exists. The last walk to end then sweeps, or deletes the whole list if its signal
 * was dropped meanwhile.
 */
#include "Platform/Scene/signal.h"

#include <algorithm>

Listeners::~Listeners() {
    _end_life();
    while (_first)
        delete std::exchange(_first, _first->_next);
}

void Listeners::add(const Mortal* owner, Listener* listener, bool once) {
    listener->_owner = owner->life();
    listener->_once = once;
    (_last ? _last->_next : _first) = listener;
    _last = listener;
    // Owners come and go while nothing is emitted: look after them whenever the list has doubled.
    if (++_count > _sweep_at)
        _sweep();
}

void Listeners::cut(const Mortal* owner) {
    for (Listener* listener = _first; listener; listener = listener->_next)
        if (listener->_owner == owner->life())
            listener->_cut = true;
    // Nothing may follow this: destroying a listener can end the signal and delete this list.
    _sweep();
}

void Listeners::cut_all() {
    for (Listener* listener = _first; listener; listener = listener->_next)
        listener->_cut = true;
    _sweep();
}

bool Listeners::has(const Mortal* owner) const {
    for (const Listener* listener = _first; listener; listener = listener->_next)
        if (!listener->_cut && listener->_owner == owner->life())
            return true;
    return false;
}

void Listeners::drop() {
    _dropped = true;
    for (Listener* listener = _first; listener; listener = listener->_next)
        listener->_cut = true;
    if (_walks == 0)
        delete this;
}

void Listeners::_sweep() {
    // A walk holds bare pointers into the list, so nothing is unlinked under it.
    _has_cut = _walks > 0;
    if (_has_cut)
        return;
    Listener* dead = nullptr;
    Listener** link = &_first;
    // Found anew along the way, since the tail itself may be among the dead.
    _last = nullptr;
    _count = 0;
    while (Listener* listener = *link) {
        if (listener->_cut || listener->_owner.closing()) {
            *link = listener->_next;
            listener->_next = dead;
            dead = listener;
        } else {
            _last = listener;
            link = &listener->_next;
            ++_count;
        }
    }
    // With 3 left the next sweep comes at the 9th listener, with 10 left at the 21st.
    _sweep_at = std::max<size_t>(8, 2 * _count);
    // Last, since what a listener holds may use this signal, or be its end, when it is destroyed.
    while (dead)
        delete std::exchange(dead, dead->_next);
}

Listeners::Walk::Walk(Listeners* listeners) : _listeners(listeners), _next(listeners->_first), _last(listeners->_last) {
    ++_listeners->_walks;
}

Listeners::Walk::~Walk() {
    if (--_listeners->_walks > 0)
        return;
    if (_listeners->_dropped)
        delete _listeners;
    else if (_listeners->_has_cut)
        _listeners->_sweep();
}

Listener* Listeners::Walk::next() {
    while (_next) {
        Listener* listener = _next;
        _next = listener == _last ? nullptr : listener->_next;
        const bool deaf = listener->_cut || listener->_owner.closing();
        // Marked before it is called, so an emission from inside a `once` listener doesn't call it
        // again.
        if (deaf || listener->_once)
            listener->_cut = _listeners->_has_cut = true;
        if (!deaf)
            return listener;
    }
    return nullptr;
}
