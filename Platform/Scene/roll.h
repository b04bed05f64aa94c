// roll.h
// Nodes that stand in the tree, listed in tree order: a group, those who get updates, those who hear input first.
#pragma once
#include <cstddef>
#include <cstdint>

#include "Platform/Scene/nodes.h"

class Roll {
public:
    // Whoever adds a node removes it before it leaves the tree.
    void add(Node* node);
    void remove(Node* node);
    bool empty() const { return _count == 0; }
    // Parents before children, siblings in their order; closing ones before their siblings.
    Nodes list();

private:
    Nodes _nodes;
    size_t _count = 0;
    size_t _last_removed = 0;
    uint64_t _sorted_at = 0;
    bool _has_gaps = false;
    bool _sorted = true;
};
