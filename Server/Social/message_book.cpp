#include "Server/Social/message_book.h"

namespace {

// With whom he has ever written, one found after the other by the indices; the number of the last letter, and how many
// he hasn't seen.
constexpr Statement CONVERSATIONS =
    "WITH RECURSIVE "
    "sent (other) AS (SELECT min(receiver) FROM messages WHERE sender = ?1 UNION ALL "
    "SELECT (SELECT min(receiver) FROM messages WHERE sender = ?1 AND receiver > other) FROM sent "
    "WHERE other IS NOT NULL), "
    "got (other) AS (SELECT min(sender) FROM messages WHERE receiver = ?1 UNION ALL "
    "SELECT (SELECT min(sender) FROM messages WHERE receiver = ?1 AND sender > other) FROM got "
    "WHERE other IS NOT NULL) "
    "SELECT other, "
    "max(coalesce((SELECT max(id) FROM messages WHERE sender = ?1 AND receiver = other), 0), "
    "coalesce((SELECT max(id) FROM messages WHERE sender = other AND receiver = ?1), 0)) AS last, "
    "(SELECT count(*) FROM messages WHERE receiver = ?1 AND sender = other AND seen = 0) AS unread "
    "FROM (SELECT other FROM sent UNION SELECT other FROM got) WHERE other IS NOT NULL ORDER BY last DESC LIMIT 50";

}

Value message_book::conversations(std::string_view character) {
    // They may have gone long ago.
    constexpr size_t MOST = 1000;
    if (const auto known = _known.find(character); known != _known.end())
        return known->second;
    Value found = Value::list();
    for (Value row : _kept.rows(CONVERSATIONS, {character}).items()) {
        row.set("text", _kept.row("SELECT text FROM messages WHERE id = ?", {row["last"]})["text"]);
        found.add(std::move(row));
    }
    if (_known.size() > MOST)
        _known.clear();
    return _known[std::string(character)] = found;
}

void message_book::send(std::string_view sender, std::string_view receiver, std::string_view text, double now) {
    _kept.change("INSERT INTO messages (sender, receiver, text, at) VALUES (?, ?, ?, ?)",
                 {sender, receiver, text, now});
    _forget(sender, receiver);
}

void message_book::drop_older(std::string_view sender, std::string_view receiver, int64_t than) {
    _kept.change("DELETE FROM messages WHERE sender = ? AND receiver = ? AND id < ?", {sender, receiver, than});
    _forget(sender, receiver);
}

void message_book::see(std::string_view reader, std::string_view sender) {
    const Value unseen =
        _kept.row("SELECT id FROM messages WHERE sender = ? AND receiver = ? AND seen = 0 LIMIT 1", {sender, reader});
    if (unseen.is_null())
        return;
    _kept.change("UPDATE messages SET seen = 1 WHERE sender = ? AND receiver = ? AND seen = 0", {sender, reader});
    _forget(reader, sender);
}

void message_book::_forget(std::string_view one, std::string_view other) {
    for (const std::string_view character : {one, other})
        if (const auto known = _known.find(character); known != _known.end())
            _known.erase(known);
}
