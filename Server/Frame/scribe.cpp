/*
 * An answer is written and posted at once while nothing is gathered or under way. Otherwise it
 * joins a pile that goes to the writer thread as one batch, and the finished letters come back to
 * the loop to be posted. The thread gets only the pile; the posts wait in `_unwritten`.
 */
#include "Server/Frame/scribe.h"

#include <utility>

#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Platform/Files/encoding.h"

namespace {

// Bytes, packed or not.
constexpr size_t LARGEST_ANSWER = 512 << 10;
constexpr size_t WORTH_PACKING = 1000;

}

void scribe::write(const Reader& reader, std::function<Value()> told, Post post) {
    const auto write = [reader, told = std::move(told)] {
        std::string text = json::write(told());
        if (text.size() > LARGEST_ANSWER)
            tell_once("The client refuses an answer as long as that of " + reader.path);
        const bool is_packed = reader.unpacks && text.size() > WORTH_PACKING;
        return Letter{is_packed ? gzip(text) : std::move(text), is_packed};
    };
    // While a batch is under way, an answer posted directly would overtake it.
    if (!_is_gathering && _unwritten.empty())
        return post(write());
    _pile.push_back(write);
    _posts.push_back(std::move(post));
    if (!_is_gathering)
        _hand_over();
}

void scribe::write_many(const std::function<void()>& tell) {
    _is_gathering = true;
    tell();
    _is_gathering = false;
    _hand_over();
}

void scribe::_hand_over() {
    if (_pile.empty())
        return;
    const int64_t number = ++_last_unwritten;
    _unwritten[number] = std::exchange(_posts, {});
    _writer.give("", [this, number, pile = std::exchange(_pile, {})] {
        std::vector<Letter> letters;
        for (const auto& write : pile)
            letters.push_back(write());
        _loop.after(0, [this, number, letters = std::move(letters)]() mutable {
            // `write` adds to `_pile` and `_posts` in step, so letter i belongs to post i.
            const std::vector<Post> posts = std::move(_unwritten.extract(number).mapped());
            for (size_t i = 0; i < posts.size(); i++)
                posts[i](std::move(letters[i]));
        });
    });
}
