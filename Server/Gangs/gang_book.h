// gang_book.h
// The gangs of all worlds, and who holds the flags in their lands.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Platform/Core/value.h"
#include "Server/Frame/store.h"

class gang_book {
public:
    explicit gang_book(store& kept) : _kept(kept) {}

    // Null when there is none.
    const Value& find(std::string_view gang);
    // The id of the gang that a character belongs to; empty for none.
    std::string of(std::string_view character);
    // The ids of all in a world.
    std::vector<std::string> in(std::string_view world);
    // Takes over a gang with its members.
    void put(const Value& gang);
    void remove(std::string_view gang);

    // What a world's gangs fight for: `flags` by territory (see flags.h), and the `hour` up to which they have brought
    // something in.
    Value lands(std::string_view world);
    void put_lands(std::string_view world, const Value& lands);

    // Until then nothing happens there by itself.
    double rests_until(std::string_view world) const;
    void rest_until(std::string_view world, double moment) { _rests_until[std::string(world)] = moment; }

    // Everything is read from the store again.
    void forget() { _known = false; }

private:
    std::map<std::string, Value, std::less<>>& _gangs();
    void _enter(const Value& gang);

    store& _kept;
    bool _known = false;
    std::map<std::string, Value, std::less<>> _by_id;
    std::map<std::string, Value, std::less<>> _lands;
    std::map<std::string, double, std::less<>> _rests_until;
    std::unordered_map<std::string, std::string> _gang_of;
};
