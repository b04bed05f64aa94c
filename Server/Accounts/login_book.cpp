#include "Server/Accounts/login_book.h"

login_book::Login login_book::find(std::string_view token) {
    if (const auto known = _known.find(token); known != _known.end())
        return known->second;
    const Value row = _kept.row(
        "SELECT account, sessions.created_at, world, blocked FROM sessions JOIN accounts ON id = account "
        "WHERE token = ?",
        {token});
    // What strangers make up isn't remembered.
    if (row.is_null())
        return {};
    return _known[std::string(token)] = {row["account"].whole(), row["created_at"].real(), row["world"].text(),
                                         row["blocked"].text()};
}

void login_book::begin(std::string_view token, int64_t account, double now, int64_t most) {
    _kept.change("INSERT INTO sessions (token, account, created_at) VALUES (?, ?, ?)", {token, account, now});
    _kept.change(
        "DELETE FROM sessions WHERE account = ?1 AND created_at < "
        "(SELECT created_at FROM sessions WHERE account = ?1 ORDER BY created_at DESC LIMIT 1 OFFSET ?2)",
        {account, most - 1});
    forget();
}

void login_book::enter(std::string_view token, std::string_view world) {
    _kept.change("UPDATE sessions SET world = ? WHERE token = ?", {world, token});
    forget();
}

void login_book::end(std::string_view token) {
    _kept.change("DELETE FROM sessions WHERE token = ?", {token});
    forget();
}

void login_book::end_others(int64_t account, std::string_view token) {
    _kept.change("DELETE FROM sessions WHERE account = ? AND token <> ?", {account, token});
    forget();
}

void login_book::end_older(double than) {
    _kept.change("DELETE FROM sessions WHERE created_at < ?", {than});
    forget();
}
