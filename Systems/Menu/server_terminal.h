// server_terminal.h
// What the server browser shows: the list of worlds, the details of the chosen one, and the buttons around them. Which
// world that is and what a button does is the browser's business.
#pragma once
#include <functional>
#include <string>

#include "Platform/Core/value.h"
#include "Systems/UI/soft_controls.h"

class Art;
class ShownList;
class Scroll;

class server_terminal : public Control {
public:
    server_terminal();

    // A world, by its id.
    Signal<std::string> chosen;
    soft_button* servers;
    soft_button* news;
    soft_button* regions;
    soft_button* documents;
    soft_button* refresh;
    soft_button* enter;
    soft_button* logout;

    using Ping = std::function<int(const Value& world)>;
    void show_worlds(const Value& worlds, const std::string& selected, const Ping& ping);
    // The last directory may no longer hold.
    void show_stale();
    void say(std::string message, bool important = false);
    // A closed way in can't be pressed.
    void open_way(bool open);

protected:
    void arrange() override;

private:
    soft_button* _add_section(std::string caption, std::string_view sign, bool selected = false);
    void _build_head();
    void _build_list();
    void _build_details();
    void _build_foot();
    void _show_details(const Value& world, int ping);
    // Sizes and pieces that depend on the room as a whole.
    void _choose_form();
    void _enlarge_stat_captions();
    bool _is_narrow() const;
    void _place_wide();
    void _place_narrow();
    void _place_captions(const Rect& list);

    Control* _rail;
    Control* _wordmark;
    Control* _strip;
    Control* _header;
    Control* _plate;
    soft_label* _title;
    soft_label* _network;
    soft_label* _subtitle;

    Panel* _list;
    Scroll* _scroll;
    ShownList* _rows;
    soft_label* _captions[4];

    Panel* _details;
    Art* _picture;
    soft_label* _name;
    soft_label* _region;
    soft_label* _description;
    soft_label* _stat_captions[6];
    soft_label* _stats[6];

    Panel* _footer;
    soft_label* _status;
};
