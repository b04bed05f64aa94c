// find_window.h
// A small window at the left edge of the field with what lies somewhere: a bag on the ground, the cross of a fallen
// player. One takes single things or all, until it is gone.
#pragma once
#include <string>
#include <vector>

#include "Platform/Interface/layer.h"
#include "Platform/Interface/scaled.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/soft_controls.h"

class find_window : public Layer, public safe_layout::Listener {
public:
    // To be set before it enters the tree.
    Value profile;

    // The close button was pressed, or nothing lies there any more.
    Signal<> closed;

    void safe_layout_changed() override { _place(); }

protected:
    // "GroundBag": its parts are named after it.
    find_window(std::string name, std::string title);

    void assemble() override;
    void leave() override;
    void update(double seconds) override;

    // What lies there now; null when it is gone.
    virtual Value entry() const = 0;
    virtual double seconds_left(const Value& entry) const = 0;
    // "Пакет исчезнет через 40 с"
    virtual std::string time_text(int64_t seconds) const = 0;
    virtual void take(const std::vector<std::string>& instances) = 0;
    // Called when other things lie there than before.
    virtual void changed(const Value& /*entry*/) {}
    void set_title(const std::string& title);
    // False when there is nothing to show.
    bool show();

private:
    Held<Control> _row(const Value& item);
    void _place();

    const std::string _name;
    Scaled* _holder = nullptr;
    soft_label *_title = nullptr, *_timer = nullptr, *_weight = nullptr;
    Scroll* _list = nullptr;
    Column* _rows = nullptr;
    Value _items;
    std::string _title_text;
};
