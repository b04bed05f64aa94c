// message_book.h
// The letters between friends. With whom somebody has written is held in memory until one of the two writes or reads
// again: each look around shows it, and finding it out takes long.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Server/Frame/store.h"

class message_book {
public:
    explicit message_book(store& kept) : _kept(kept) {}

    // The latest first: with whom (`other`), the last `text`, and how many of his letters are `unread`.
    Value conversations(std::string_view character);
    void send(std::string_view sender, std::string_view receiver, std::string_view text, double now);
    void drop_older(std::string_view sender, std::string_view receiver, int64_t than);
    void see(std::string_view reader, std::string_view sender);

    // Everything is read from the store again.
    void forget() { _known.clear(); }

private:
    void _forget(std::string_view one, std::string_view other);

    store& _kept;
    std::map<std::string, Value, std::less<>> _known;
};
