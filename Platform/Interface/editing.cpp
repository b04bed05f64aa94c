/*
 * Keeps a text twice, as single characters to edit by index and as a string, with a caret and an
 * anchor that enclose the selection. Positions lie between characters, from 0 to the length, and
 * those passed in are clamped. `type` and `erase` cut and insert characters, then rebuild `_text`;
 * the word functions only search.
 */
#include "Platform/Interface/editing.h"

#include <algorithm>

#include "Platform/Core/text.h"

namespace {

// So `item_2` is one word, while a hyphen parts two.
bool is_in_word(char32_t character) {
    return text::is_letter(character) || text::is_numeric(character) || character == '_';
}

}

std::string Editing::part(int from, int to) const {
    const auto start = static_cast<size_t>(std::clamp(from, 0, length()));
    const auto end = static_cast<size_t>(std::clamp(to, 0, length()));
    return start < end ? text::from_characters(std::u32string_view(_characters).substr(start, end - start)) : "";
}

void Editing::set_text(std::string_view text) {
    _characters = text::characters(text);
    _text = text;
    _caret = _anchor = length();
}

void Editing::go(int place, bool selecting) {
    _caret = std::clamp(place, 0, length());
    if (!selecting)
        _anchor = _caret;
}

// `from` may lie behind `to`: the caret then stands at the front of the selection.
void Editing::select(int from, int to) {
    _anchor = std::clamp(from, 0, length());
    _caret = std::clamp(to, 0, length());
}

bool Editing::type(std::string_view text, int most) {
    std::u32string typed = text::characters(text);
    // Selected characters count as free, since they get replaced: with `most` 10, length 9 and 3
    // selected, 4 fit. A `most` of 0 sets no limit.
    const int room = most > 0 ? std::max(0, most - (length() - (to() - from()))) : static_cast<int>(typed.size());
    typed.resize(std::min(typed.size(), static_cast<size_t>(room)));
    // Where nothing fits the selection stays.
    if (typed.empty())
        return false;
    _cut(from(), to());
    _characters.insert(static_cast<size_t>(_caret), typed);
    _caret = _anchor = _caret + static_cast<int>(typed.size());
    _text = text::from_characters(_characters);
    return true;
}

// A selection goes first, whatever `until` says. Otherwise all between caret and `until` goes, on
// either side.
bool Editing::erase(int until) {
    if (has_selection())
        _cut(from(), to());
    else if (const int place = std::clamp(until, 0, length()); place != _caret)
        _cut(std::min(place, _caret), std::max(place, _caret));
    else
        return false;
    _text = text::from_characters(_characters);
    return true;
}

// Needs `from` <= `to` within the text. Leaves `_text` outdated, so callers rebuild it.
void Editing::_cut(int from, int to) {
    _characters.erase(static_cast<size_t>(from), static_cast<size_t>(to - from));
    _caret = _anchor = from;
}

// Gaps first, then the word: from the end of "one two, " it gives 4.
int Editing::word_before(int place) const {
    auto at = static_cast<size_t>(std::clamp(place, 0, length()));
    while (at > 0 && !is_in_word(_characters[at - 1]))
        at--;
    while (at > 0 && is_in_word(_characters[at - 1]))
        at--;
    return static_cast<int>(at);
}

// The other way round, so it stops where the next word starts: from 0 in "one two" it gives 4.
int Editing::word_behind(int place) const {
    auto at = static_cast<size_t>(std::clamp(place, 0, length()));
    while (at < _characters.size() && is_in_word(_characters[at]))
        at++;
    while (at < _characters.size() && !is_in_word(_characters[at]))
        at++;
    return static_cast<int>(at);
}

std::pair<int, int> Editing::word_at(int place) const {
    if (_characters.empty())
        return {0, 0};
    // At the end of the text the last character counts.
    const size_t inside = static_cast<size_t>(std::clamp(place, 0, length() - 1));
    const bool word = is_in_word(_characters[inside]);
    size_t from = inside, to = inside;
    // A gap is a run of its own: place 3 in "one two" gives {3, 4}.
    while (from > 0 && is_in_word(_characters[from - 1]) == word)
        from--;
    while (to < _characters.size() && is_in_word(_characters[to]) == word)
        to++;
    return {static_cast<int>(from), static_cast<int>(to)};
}
