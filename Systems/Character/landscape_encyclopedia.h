// landscape_encyclopedia.h
// What the character knows of the sector, its people, its creatures and its things: chapters at the left, the open
// article at the right.
#pragma once
#include <string>

#include "Systems/Landscape/device_page.h"

class Column;

class landscape_encyclopedia : public device_page {
public:
    landscape_encyclopedia() { set_name("LandscapeEncyclopedia"); }

    void update_profile(const Value& newer) override;
    // An article by its key; nothing for one that the character doesn't know.
    void open(const std::string& key);

protected:
    void assemble() override;

private:
    void _show_chapters();
    void _add_chapter(const std::string& id, const std::string& title, std::vector<Value> keys);

    Value _known;
    std::string _selected = "history:origin";
    std::string _chapter = "history";
    Column* _navigation = nullptr;
    Control* _reading = nullptr;
    Weak<Control> _article;
};
