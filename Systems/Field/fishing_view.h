// fishing_view.h
// Fishing, from the choice of the tackle to the catch: its panel, the wait for a bite, the bar while one reels in. All
// of them stand among the field's controls.
#pragma once
#include <optional>
#include <string>

#include "Systems/Field/field_activity.h"
#include "Systems/Field/fishing_fx.h"
#include "Systems/UI/soft_controls.h"

class Column;
class Panel;
class anomaly_capture;
class field_hud;

class fishing_view : public Node {
public:
    fishing_view(field_activity host, field_hud& hud);

    // A command for the field.
    Signal<std::string, Value> action_requested;

    // At a fishing spot of the field.
    void open(const Value& spot);
    void close_panel();
    bool chooses() const;
    void update_profile(const Value& profile, double now);
    // Why the last of its commands failed; or it was lost.
    void show_error(const std::string& message, bool lost);
    // The server has a next step to tell.
    bool wants_sync() const;

    // The bar runs, or something may bite: a key presses it.
    bool waits_for_press() const;
    void press_now();
    bool reels() const;
    // The key that presses what waits.
    void set_key(const std::string& caption);

protected:
    void update(double seconds) override;

private:
    void _build_panel(field_hud& hud);
    void _build_hook(field_hud& hud);
    void _ask(const char* action, Value payload = Value::record());
    void _hook();
    void _take_cast(const Value& own, bool first);
    void _take_reel(const Value& own);
    void _tell(const Value& result);
    void _show_line();

    void _list_gear();
    void _add_gear(const char* caption, const Value& items, size_t& index, const std::string& detail);
    void _add_groundbait(const Value& thrown);
    void _add_text(std::string text, int points, const Colour& colour);
    soft_button* _add_button(Control& parent, std::string caption, const char* name, bool is_main);

    const field_activity _host;
    fishing_fx _fx;
    Value _profile;
    double _now = 0;
    Value _spot;
    // A command is out and not answered yet.
    bool _waiting = false;
    size_t _rod = 0, _bait = 0;
    // The last cast and outcome that were told; nothing before the first profile.
    std::optional<int64_t> _cast, _told;
    int64_t _step = 0;
    bool _announced = false;
    Value _listed;

    Panel* _panel = nullptr;
    soft_label* _title = nullptr;
    Column* _list = nullptr;
    soft_label* _status = nullptr;
    Panel* _hook_plate = nullptr;
    soft_label* _hook_caption = nullptr;
    soft_button* _hook_button = nullptr;
    anomaly_capture* _reel = nullptr;
};
