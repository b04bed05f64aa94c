/*
 * Looks up nodes in a shared list and detaches that list for writing.
 */
#include "Platform/Scene/nodes.h"

#include <algorithm>

size_t Nodes::find(const Node* node) const {
    return static_cast<size_t>(std::find(begin(), end(), node) - begin());
}

std::vector<Node*>& Nodes::change() {
    if (!_list)
        _list = new List;
    if (_list->users > 1) {
        // The other users keep the old list, so this can't reach zero.
        --_list->users;
        _list = new List{1, _list->nodes};
    }
    return _list->nodes;
}
