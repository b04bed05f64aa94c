// arena_confirm_view.h
// An opponent was found, or a group for a great boss: everybody says within some seconds whether he comes.
#pragma once
#include <map>
#include <string>

#include "Platform/Interface/popup.h"
#include "Systems/Online/online_window.h"
#include "Systems/UI/soft_controls.h"

class Art;
class Column;
class Drawing;
class Row;

class arena_confirm_view : public Popup, public online_window {
public:
    arena_confirm_view();

    static Value opponent(const Value& snapshot) { return snapshot["arena"]["match"]; }
    static Value group(const Value& snapshot) { return snapshot["finder"]["match"]; }
    void show(const Value& match) override;

protected:
    void assemble() override;
    void update(double) override;
    // Only an answer takes it away.
    void close() override {}

private:
    class fighter_card;

    soft_button* _add_button(Control& parent, const char* name, const char* action);
    void _add_ring(Control& parent, double side);
    void _add_cards();
    void _answer(const std::string& action);
    void _refresh();
    void _move(double age);
    bool _is_fight() const;

    Value _match;
    // On the program's clock.
    double _expires = 0;
    double _born = 0;
    int _second = -1;
    // He has said yes, and the server hasn't answered yet.
    bool _answered = false;
    double _share = 1;

    Control* _stage = nullptr;
    Art* _backdrop = nullptr;
    Row* _middle = nullptr;
    std::map<std::string, fighter_card*> _cards;
    Drawing* _ring = nullptr;
    soft_label *_heading = nullptr, *_subtitle = nullptr, *_seconds = nullptr;
    soft_button *_accept = nullptr, *_decline = nullptr;
};
