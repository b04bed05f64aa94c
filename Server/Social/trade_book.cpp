/*
 * Keeps a set of everybody who has a row in the trades table. Beginning or ending a trade only
 * marks the set as stale; the next question fills it again.
 */
#include "Server/Social/trade_book.h"

#include <utility>

bool trade_book::has(std::string_view character) {
    if (!std::exchange(_known, true)) {
        _traders.clear();
        for (const Value& row : _kept.rows("SELECT one, other FROM trades").items())
            _traders.insert({row["one"].text(), row["other"].text()});
    }
    return _traders.contains(character);
}

void trade_book::begin(std::string_view one, std::string_view other, double now, std::string_view offer) {
    // `?4` stands twice, so one text fills both offers.
    _kept.change("INSERT INTO trades (one, other, changed_at, ones, others) VALUES (?, ?, ?, ?4, ?4)",
                 {one, other, now, offer});
    forget();
}

void trade_book::end(std::string_view trade) {
    _kept.change("DELETE FROM trades WHERE id = ?", {trade});
    forget();
}
