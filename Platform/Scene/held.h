// held.h
// A node that stands under no parent, in the hands of whoever made it or took it out.
#pragma once
#include <concepts>
#include <utility>

// Letting go of it frees the node at the end of the frame.
template <class Kind>
class Held {
public:
    Held() = default;
    Held(std::nullptr_t) {}
    Held(Held&& other) noexcept : _node(std::exchange(other._node, nullptr)) {}
    template <std::derived_from<Kind> Other>
    Held(Held<Other>&& other) noexcept : _node(std::exchange(other._node, nullptr)) {}
    Held& operator=(Held other) noexcept {
        std::swap(_node, other._node);
        return *this;
    }
    ~Held() {
        if (_node)
            _node->_let_go();
    }

    Kind* get() const { return _node; }
    Kind* operator->() const { return _node; }
    Kind& operator*() const { return *_node; }
    explicit operator bool() const { return _node != nullptr; }

private:
    template <class Other>
    friend class Held;
    friend class Node;
    friend class Tree;
    template <class Made, class... Arguments>
    friend Held<Made> make(Arguments&&... arguments);

    explicit Held(Kind* node) : _node(node) {}

    Kind* _node = nullptr;
};

// The one way to a new node: `auto page = make<bank_view>(); page->profile = …; add(std::move(page));`
template <class Kind, class... Arguments>
Held<Kind> make(Arguments&&... arguments) {
    return Held<Kind>(new Kind(std::forward<Arguments>(arguments)...));
}
