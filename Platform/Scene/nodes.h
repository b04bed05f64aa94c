// nodes.h
// A list of nodes, for walking: the loop may add, move, remove and free nodes, and still sees the list as it was.
#pragma once
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

class Node;

// Copies share one list; changing one copies it first. Every node in it exists at least until the end of the frame.
class Nodes {
public:
    Nodes() = default;
    Nodes(const Nodes& other) : _list(other._list) {
        if (_list)
            ++_list->users;
    }
    Nodes(Nodes&& other) noexcept : _list(std::exchange(other._list, nullptr)) {}
    Nodes& operator=(Nodes other) noexcept {
        std::swap(_list, other._list);
        return *this;
    }
    ~Nodes() {
        if (_list && --_list->users == 0)
            delete _list;
    }

    size_t size() const { return _list ? _list->nodes.size() : 0; }
    bool empty() const { return size() == 0; }
    Node* const* begin() const { return _list ? _list->nodes.data() : nullptr; }
    Node* const* end() const { return begin() + size(); }
    Node* operator[](size_t index) const { return begin()[index]; }
    // The place of a node, or `size()`.
    size_t find(const Node* node) const;

    std::vector<Node*>& change();

private:
    struct List {
        uint32_t users = 1;
        std::vector<Node*> nodes;
    };
    List* _list = nullptr;
};
