// landscape_talents.h
// The two trees of talents: a point a level, and what each rank adds.
#pragma once
#include <vector>

#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class Art;
class Grid;
class Scroll;

class landscape_talents : public device_page {
public:
    landscape_talents();

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;

protected:
    void assemble() override;

private:
    struct Card {
        Value node;
        soft_button* button;
        Art* art;
        soft_label* rank;
        soft_label* gate;
    };

    void _show_tree(const std::string& tree);
    void _add_card(const Value& node);
    void _refresh();
    void _show_selected();

    std::string _tree;
    std::string _selected;
    std::vector<Card> _cards;
    std::vector<soft_button*> _tabs;
    soft_label* _points = nullptr;
    Scroll* _scroll = nullptr;
    Grid* _grid = nullptr;
    Art* _picture = nullptr;
    soft_label* _name = nullptr;
    soft_label* _text = nullptr;
    soft_button* _learn = nullptr;
};
