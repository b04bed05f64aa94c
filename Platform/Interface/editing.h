// editing.h
// A text under the caret: what typing, deleting and moving do to it. Places are gaps between characters, from 0 to the
// text's length.
#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

class Editing {
public:
    const std::string& text() const { return _text; }
    int length() const { return static_cast<int>(_characters.size()); }
    std::string part(int from, int to) const;

    int caret() const { return _caret; }
    // The selection reaches from the anchor to the caret.
    int from() const { return std::min(_caret, _anchor); }
    int to() const { return std::max(_caret, _anchor); }
    bool has_selection() const { return _caret != _anchor; }
    std::string selected() const { return part(from(), to()); }

    // The caret goes to the end.
    void set_text(std::string_view text);
    void go(int place, bool selecting = false);
    void select(int from, int to);
    // In place of the selection; what exceeds `most` characters is left out, unless that is 0. False if nothing
    // changed.
    bool type(std::string_view text, int most = 0);
    // The selection, or what lies between the caret and that place.
    bool erase(int until);

    // Where the word begins that stands before a place, and where the next one begins behind it.
    int word_before(int place) const;
    int word_behind(int place) const;
    // The word or the run of other characters around a place.
    std::pair<int, int> word_at(int place) const;

private:
    void _cut(int from, int to);

    std::u32string _characters;
    std::string _text;
    int _caret = 0;
    int _anchor = 0;
};
