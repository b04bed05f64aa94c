// scribe.h
// Makes texts of answers and posts them, in the order in which they were told. While many wait, a thread beside the
// loop writes and packs them.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Network/http_server.h"
#include "Server/Frame/side_work.h"

class scribe {
public:
    // `loop` is where answers are posted from.
    explicit scribe(HttpServer& loop) : _loop(loop) {}

    // Where the answers go: to what they answer, and whether they may be packed.
    struct Reader {
        std::string path;
        bool unpacks = false;
    };
    // An answer as it leaves.
    struct Letter {
        std::string text;
        bool is_packed = false;
    };
    using Post = std::function<void(Letter)>;

    void write(const Reader& reader, std::function<Value()> told, Post post);
    // What `tell` lets it write is handed over to the thread in one go.
    void write_many(const std::function<void()>& tell);

private:
    void _hand_over();

    HttpServer& _loop;
    bool _is_gathering = false;
    // For the thread, and how they leave then: many at once, since waking each other costs time.
    std::vector<std::function<Letter()>> _pile;
    std::vector<Post> _posts;
    // The same of those that are just being written.
    std::map<int64_t, std::vector<Post>> _unwritten;
    int64_t _last_unwritten = 0;
    // One thread alone: no answer overtakes another.
    side_work _writer{1, side_work::Rank::equal};
};
