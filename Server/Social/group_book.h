// group_book.h
// Who hunts with whom: the store's groups, held in memory, since every step of a fight asks for them.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Server/Frame/store.h"

class group_book {
public:
    explicit group_book(store& kept) : _kept(kept) {}

    // The ids of his group, the leader's first; empty for whoever is alone.
    const std::vector<std::string>& of(std::string_view character);
    // Into the group of that number, out of any other: whoever was left behind alone still stands there.
    void join(int64_t team, std::string_view character);
    void part(std::string_view character);
    // The number of the group that somebody is in, be he alone there; 0 for none.
    int64_t number(std::string_view character);

    // Everything is read from the store again.
    void forget() { _known = false; }

private:
    void _read();

    store& _kept;
    bool _known = false;
    std::unordered_map<std::string, int64_t> _numbers;
    std::map<int64_t, std::vector<std::string>> _members;
};
