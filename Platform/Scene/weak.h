// weak.h
// Handles that notice when their target is gone.
#pragma once
#include <concepts>
#include <cstdint>
#include <utility>

// What stays of a `Mortal` for those who still ask about it. Main thread only.
class Life {
public:
    Life() = default;
    Life(const Life& other) noexcept : _record(other._record) { _count(1); }
    Life(Life&& other) noexcept : _record(std::exchange(other._record, nullptr)) {}
    Life& operator=(Life other) noexcept {
        std::swap(_record, other._record);
        return *this;
    }
    ~Life() { _count(-1); }

    // Nothing was ever watched, or it has been destroyed.
    bool over() const { return !_record || _record->over; }
    // Over, or about to be: it gets no calls any more.
    bool closing() const { return !_record || _record->closing; }
    bool operator==(const Life&) const = default;

private:
    friend class Mortal;
    struct Record {
        int32_t users = 0;
        bool closing = false;
        bool over = false;
    };

    void _count(int32_t by) {
        if (_record && (_record->users += by) == 0)
            delete _record;
    }

    Record* _record = nullptr;
};

// Anything that can be watched through `Weak`, or own a connection to a signal. Every node is one.
class Mortal {
public:
    Mortal() = default;
    Mortal(const Mortal&) = delete;
    Mortal& operator=(const Mortal&) = delete;

    // It was told to go: it still exists, but gets no calls any more.
    bool closing() const { return _closing; }
    // Made when the first one asks: most nodes are never watched.
    const Life& life() const {
        if (!_life._record)
            _life._record = new Life::Record{1, _closing, false};
        return _life;
    }

protected:
    ~Mortal() { _end_life(); }
    void _close_life() {
        _closing = true;
        if (_life._record)
            _life._record->closing = true;
    }
    void _end_life() {
        _close_life();
        if (_life._record)
            _life._record->over = true;
    }

private:
    mutable Life _life;
    bool _closing = false;
};

// Finds its target, closing or not, as long as it exists.
template <class Kind>
class Weak {
public:
    Weak() = default;
    Weak(Kind* target) : _target(target) {
        if (target)
            _life = target->life();
    }
    // The formatter takes the condition for a type.
    // clang-format off
    template <class Other>
        requires(std::convertible_to<Other*, Kind*> && !std::same_as<Other, Kind>)
    Weak(const Weak<Other>& other) : Weak(other.get()) {}
    // clang-format on

    Kind* get() const { return _life.over() ? nullptr : _target; }
    Kind* operator->() const { return get(); }
    Kind& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    bool operator==(const Weak& other) const { return get() == other.get(); }
    bool operator==(const Kind* other) const { return get() == other; }

private:
    Kind* _target = nullptr;
    Life _life;
};
