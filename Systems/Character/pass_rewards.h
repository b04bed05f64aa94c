// pass_rewards.h
// The rewards of the season: a column for each level, with what the pass gives above and what PREMIUM adds below. Only
// the columns that are seen exist.
#pragma once
#include <functional>
#include <map>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/panel.h"

class Scroll;
class soft_label;
class reward_material;

class pass_rewards : public Margin {
public:
    // Set before it enters the tree: the time by which a reward can be had.
    std::function<double()> now;

    Signal<Value> chosen;
    void update_profile(const Value& newer);

protected:
    void assemble() override;

private:
    struct Card {
        Value reward;
        soft_label* line;
        soft_label* state;
        std::shared_ptr<reward_material> material;
    };
    struct Level {
        Control* column;
        std::vector<Card> cards;
    };

    void _follow();
    Level _make(int64_t level);
    Card _add_card(Control& parent, const Value& reward);
    void _show(const Card& card) const;

    Value _profile;
    Scroll* _scroll = nullptr;
    Control* _strip = nullptr;
    std::map<int64_t, Level> _levels;
};
