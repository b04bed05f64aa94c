#include "Platform/Scene/roll.h"

#include <algorithm>

#include "Platform/Scene/tree.h"

namespace {

// A closing node has lost its place and comes first.
size_t place(const Node* node) {
    const Nodes siblings = node->parent()->children();
    const size_t index = siblings.find(node);
    return index == siblings.size() ? 0 : index + 1;
}

// Sorts by the way down from the root: a list of places, one for each level.
void sort_by_place(std::vector<Node*>& nodes) {
    struct Found {
        Node* node;
        size_t from, to;
    };
    std::vector<Found> found;
    std::vector<size_t> steps;
    found.reserve(nodes.size());
    for (Node* node : nodes) {
        const size_t from = steps.size();
        if (!found.empty() && node->parent() && node->parent() == found.back().node->parent()) {
            // Mostly they come in families, and the way to the parent is known.
            for (size_t i = found.back().from; i + 1 < found.back().to; ++i)
                steps.push_back(steps[i]);
            steps.push_back(place(node));
        } else {
            for (const Node* at = node; at->parent(); at = at->parent())
                steps.push_back(place(at));
            std::reverse(steps.begin() + static_cast<std::ptrdiff_t>(from), steps.end());
        }
        found.push_back({node, from, steps.size()});
    }
    const auto before = [&steps](const Found& a, const Found& b) {
        const auto start = steps.begin();
        return std::lexicographical_compare(start + a.from, start + a.to, start + b.from, start + b.to);
    };
    if (std::is_sorted(found.begin(), found.end(), before))
        return;
    std::stable_sort(found.begin(), found.end(), before);
    std::transform(found.begin(), found.end(), nodes.begin(), [](const Found& it) { return it.node; });
}

}

void Roll::add(Node* node) {
    _nodes.change().push_back(node);
    _sorted = ++_count == 1;
}

void Roll::remove(Node* node) {
    const size_t size = _nodes.size();
    // A page leaves from its last node to its first, so the next one mostly stands right before the one before.
    for (size_t tried = 0; tried < size; ++tried) {
        const size_t index = (_last_removed + size - tried) % size;
        if (_nodes[index] != node)
            continue;
        _nodes.change()[index] = nullptr;
        _last_removed = index;
        _has_gaps = true;
        --_count;
        return;
    }
}

Nodes Roll::list() {
    if (_has_gaps) {
        std::erase(_nodes.change(), nullptr);
        _has_gaps = false;
        _last_removed = 0;
    }
    const uint64_t moves = tree()._moves;
    if (_count > 1 && (!_sorted || _sorted_at != moves))
        sort_by_place(_nodes.change());
    _sorted = true;
    _sorted_at = moves;
    return _nodes;
}
