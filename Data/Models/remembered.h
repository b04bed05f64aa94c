// remembered.h
// What follows from some parts of a character's profile: worked out anew only when one of them is another than last
// time, or the definitions are. `same` tells: nobody writes into a part that is kept here.
//
//     int64_t used(const Value& profile) {
//         static remembered<int64_t> known(add_up);
//         return known.of(profile, {profile["inventory"]});
//     }
#pragma once
#include <algorithm>
#include <functional>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "Data/Models/game_data.h"
#include "Platform/Core/value.h"

template <class Made>
class remembered {
public:
    explicit remembered(Made (*make)(const Value& profile)) : _make(make) {}

    // The parts are all that `make` looks at.
    const Made& of(const Value& profile, std::initializer_list<Value> parts) {
        const std::string_view id = profile["id"].view();
        auto known = _all.find(id);
        if (known == _all.end()) {
            // They may have gone long ago.
            if (_all.size() > MOST)
                _all.clear();
            known = _all.emplace(id, Known()).first;
        }
        Known& last = known->second;
        const auto stands = [](const Value& before, const Value& now) { return same(before, now); };
        if (last.edition != game_data::edition() || !std::ranges::equal(last.parts, parts, stands))
            last = {parts, game_data::edition(), _make(profile)};
        return last.made;
    }

private:
    static constexpr size_t MOST = 1000;
    struct Known {
        std::vector<Value> parts;
        int edition = -1;
        Made made = {};
    };
    Made (*_make)(const Value& profile);
    std::map<std::string, Known, std::less<>> _all;
};
