// pack_fetch.h
// Fetches one pack of a patch into a file, and goes on where an earlier attempt broke off. Asked once a frame.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "Platform/Files/user_files.h"
#include "Platform/Network/http_connection.h"

class pack_fetch {
public:
    enum class End {
        // All bytes are there; whether they are the right ones is for others to judge.
        complete,
        // What came can't belong to the pack.
        invalid,
        // The server won't give it.
        refused,
        cannot_write,
        no_connection,
    };

    pack_fetch(const std::string& address, std::string file, int64_t bytes);
    // How it ended, once it has.
    std::optional<End> go_on();

    // Bytes in the file, and those of them that came now.
    int64_t received() const { return _place; }
    int64_t arrived() const { return _arrived; }

private:
    std::optional<End> _ask();
    std::optional<End> _take_head();
    std::optional<End> _take_body();

    const std::optional<Address> _address;
    const std::string _path;
    const int64_t _bytes;
    HttpConnection _connection;
    OpenFile _file;
    bool _asked = false;
    double _heard;
    int64_t _place;
    int64_t _arrived = 0;
};
