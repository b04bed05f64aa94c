// trade_book.h
// Who trades just now: held in memory, since every command asks whether its character does.
#pragma once
#include <set>
#include <string>
#include <string_view>

#include "Server/Frame/store.h"

class trade_book {
public:
    explicit trade_book(store& kept) : _kept(kept) {}

    bool has(std::string_view character);
    // Both have laid down the same: nothing yet.
    void begin(std::string_view one, std::string_view other, double now, std::string_view offer);
    void end(std::string_view trade);

    // Everything is read from the store again.
    void forget() { _known = false; }

private:
    store& _kept;
    bool _known = false;
    std::set<std::string, std::less<>> _traders;
};
