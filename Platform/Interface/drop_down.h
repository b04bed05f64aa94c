// drop_down.h
// One of several entries: a button that shows the chosen one and opens the list of all.
#pragma once
#include "Platform/Interface/button.h"

class Popup;

class DropDown : public Button {
public:
    DropDown();

    // Entries are counted from 0; an id may mean something to the page.
    void add_entry(std::string text, int id = 0);
    int count() const { return static_cast<int>(_entries.size()); }
    // -1 while none is chosen.
    int selected() const { return _selected; }
    int selected_id() const { return _selected < 0 ? 0 : _entries[static_cast<size_t>(_selected)].id; }
    // Tells nobody.
    void select(int index);
    // Another entry was chosen by the player.
    Signal<int> changed;

    bool is_open() const { return _list && !_list->closing(); }
    void open();

protected:
    void restyle() override;
    double least_width() override;
    Size mark_size() const override { return {_arrow_size, _arrow_size}; }
    void draw_mark(Canvas& canvas, const Rect& area) const override;
    bool mark_at_end() const override { return true; }

private:
    struct Entry {
        std::string text;
        int id;
    };

    void _choose(int index);

    std::vector<Entry> _entries;
    int _selected = -1;
    Weak<Node> _list;
    double _arrow_size = 16;
    Colour _arrow_colour;
};
