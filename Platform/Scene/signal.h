// signal.h
// Something that happened, told to whoever listens: `pressed.connect(this, &bank_view::pay)`.
//
// Listeners run at once, in the order of connecting. One that is added meanwhile waits for the next emission, one that
// was cut isn't called. A connection ends with its owner; a closing owner hears nothing.
#pragma once
#include <concepts>
#include <cstddef>
#include <functional>
#include <type_traits>
#include <utility>

#include "Platform/Scene/weak.h"

// One connection.
class Listener {
public:
    virtual ~Listener() = default;

private:
    friend class Listeners;
    Life _owner;
    Listener* _next = nullptr;
    bool _once = false;
    bool _cut = false;
};

// The connections of one signal. They stay in place while somebody walks them.
class Listeners : public Mortal {
public:
    void add(const Mortal* owner, Listener* listener, bool once);
    void cut(const Mortal* owner);
    void cut_all();
    bool has(const Mortal* owner) const;
    // The signal is gone, and so are they as soon as nobody walks them.
    void drop();

    // From the first to the one that was last when the walk began.
    class Walk {
    public:
        explicit Walk(Listeners* listeners);
        Walk(const Walk&) = delete;
        ~Walk();
        Listener* next();

    private:
        Listeners* _listeners;
        Listener* _next;
        Listener* _last;
    };

private:
    ~Listeners();
    // Destroys those that were cut or whose owner is closing, unless somebody walks the list.
    void _sweep();

    Listener* _first = nullptr;
    Listener* _last = nullptr;
    size_t _count = 0;
    size_t _sweep_at = 8;
    int _walks = 0;
    bool _has_cut = false;
    bool _dropped = false;
};

template <class... Arguments>
class Signal {
    static_assert((!std::is_reference_v<Arguments> && ...), "arguments are held by value while an emission lasts");

public:
    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    ~Signal() {
        if (_listeners)
            std::exchange(_listeners, nullptr)->drop();
    }

    // The function takes the arguments or none, and may be a member of the owner.
    template <std::derived_from<Mortal> Owner, class Function>
    void connect(Owner* owner, Function function) {
        _connect(owner, std::move(function), false);
    }
    // For one emission.
    template <std::derived_from<Mortal> Owner, class Function>
    void once(Owner* owner, Function function) {
        _connect(owner, std::move(function), true);
    }
    // In place of all other listeners.
    template <std::derived_from<Mortal> Owner, class Function>
    void only(Owner* owner, Function function) {
        cut_all();
        _connect(owner, std::move(function), false);
    }
    // Ends all connections of that owner.
    void cut(const Mortal* owner) {
        if (_listeners)
            _listeners->cut(owner);
    }
    void cut_all() {
        if (_listeners)
            _listeners->cut_all();
    }
    bool has(const Mortal* owner) const { return _listeners && _listeners->has(owner); }

    void emit(Arguments... arguments) {
        if (!_listeners)
            return;
        Listeners::Walk walk(_listeners);
        while (Listener* listener = walk.next())
            static_cast<Hearing*>(listener)->hear(arguments...);
    }

private:
    template <class... Heard>
    friend class Next;

    struct Hearing : Listener {
        virtual void hear(const Arguments&... arguments) = 0;
    };

    template <class Owner, class Function>
    struct With final : Hearing {
        With(Owner* who, Function what) : owner(who), function(std::move(what)) {}
        void hear(const Arguments&... arguments) override {
            if constexpr (!std::is_member_pointer_v<Function>) {
                if constexpr (std::is_invocable_v<Function&, const Arguments&...>)
                    function(arguments...);
                else
                    function();
            } else if constexpr (std::is_invocable_v<Function&, Owner*, const Arguments&...>) {
                std::invoke(function, owner, arguments...);
            } else {
                std::invoke(function, owner);
            }
        }
        Owner* owner;
        Function function;
    };

    template <class Owner, class Function>
    void _connect(Owner* owner, Function function, bool once) {
        if (!_listeners)
            _listeners = new Listeners;
        _listeners->add(owner, new With<Owner, Function>(owner, std::move(function)), once);
    }

    Listeners* _listeners = nullptr;
};
