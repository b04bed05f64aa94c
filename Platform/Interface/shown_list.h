// shown_list.h
// Shows a list of records, each by a control that stays while its key stays: focus, caret and scroll survive every new
// profile. One column, unless the grid beneath is told otherwise.
//
//     _rows->show(bag, [](const Value& item) { return item["instance_id"].text(); },
//                 [](const Value&) { return make<item_row>(); },
//                 [](item_row& row, const Value& item) { row.set_item(item); });
#pragma once
#include <unordered_map>

#include "Platform/Interface/grid.h"

class ShownList : public Grid {
public:
    template <class Key, class Make, class Update>
    void show(const Value& list, Key key, Make make, Update update) {
        using Kind = std::remove_reference_t<decltype(*make(list))>;
        std::unordered_map<std::string, Control*> before = std::exchange(_by_key, {});
        size_t index = 0;
        for (const Value& item : list.items()) {
            std::string name = key(item);
            // The second record of one key is another row.
            while (_by_key.contains(name))
                name += '\n';
            const auto old = before.find(name);
            Control* row = old == before.end() ? insert(index, make(item)) : old->second;
            if (old != before.end()) {
                before.erase(old);
                row->move(index);
            }
            _by_key.emplace(std::move(name), row);
            update(static_cast<Kind&>(*row), item);
            index++;
        }
        for (const auto& [name, row] : before)
            row->free_later();
    }
    // The row of a key, or null.
    Control* row(const std::string& key) const {
        const auto found = _by_key.find(key);
        return found == _by_key.end() ? nullptr : found->second;
    }

private:
    std::unordered_map<std::string, Control*> _by_key;
};
