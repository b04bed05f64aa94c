// landscape_chat.h
// What everybody says to everybody, and who can hear it.
#pragma once
#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class draft_field;
class Scroll;
class ShownList;
class TextTable;
class social_service;

class landscape_chat : public device_page {
public:
    landscape_chat() { set_name("GlobalChat"); }

    social_service* service = nullptr;

protected:
    void assemble() override;
    void leave() override;

private:
    void _add_talk(Control& parent);
    void _add_people(Control& parent);
    void _refresh();
    void _show_talk(const Value& lines);
    // Whoever is known to be around, by name.
    std::vector<Value> _people(const Value& snapshot) const;
    void _hear(const Value& answer);

    Value _lines;
    soft_label *_line = nullptr, *_hint = nullptr;
    Scroll* _scroll = nullptr;
    TextTable* _talk = nullptr;
    draft_field* _draft = nullptr;
    ShownList* _roster = nullptr;
};
