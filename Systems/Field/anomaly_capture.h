// anomaly_capture.h
// A bar over which a marker runs to and fro: pressed while it is in the green, it counts. For shards, and for fish.
//
// The server judges the press by its moment, so what counts is where the player saw the marker.
#pragma once
#include "Systems/UI/soft_controls.h"

// Green as what it presses; lighter than the device's own buttons, since it is pressed in a hurry.
void paint_green(soft_button& button);

class anomaly_capture : public Control {
public:
    struct Words {
        std::string caption = "ЗАХВАТ ОСКОЛКА";
        std::string button = "ЗАХВАТ";
        std::string sound = "capture_press";
    };
    anomaly_capture();
    explicit anomaly_capture(Words words);

    // The step, and the seconds since its marker began to run.
    Signal<int64_t, double> pressed_capture;

    // The record of a step as the server has it, the server's time, and the colour of the green. An empty record hides
    // it.
    void update_state(const Value& record, double now, const Colour& zone);
    // How a step ended: "step", "captured" or "escaped".
    void result(std::string_view kind);
    // A step waits to be pressed, or will in a moment.
    bool running() const { return !_record.empty(); }
    // As if the player had pressed it; nothing before the marker runs, nor twice in a step.
    void press_now();
    // The press got lost on its way: it may be repeated. One that has arrived after all isn't counted twice.
    void press_lost() { _waits = false; }
    // The key that presses it, for players who have no finger to do it.
    void set_key(const std::string& caption);

protected:
    void update(double seconds) override;
    void arrange() override;
    void restyle() override;
    void draw(Canvas& canvas) override;
    bool press(const Touch& touch) override;

private:
    Rect _bar() const;
    void _draw_head(Canvas& canvas, const Rect& bar) const;
    void _draw_zone(Canvas& canvas, const Rect& bar) const;
    void _draw_marker(Canvas& canvas, const Rect& bar) const;
    bool _started() const { return _now >= _record["started_at"].real(); }

    const Words _words;
    Value _record = Value::record();
    double _now = 0;
    Colour _zone;
    int64_t _step = 0;
    // It was pressed in this step, and nobody has said yet what came of it.
    bool _waits = false;
    double _flash = 0;
    Colour _flash_colour;
    soft_button* _button = nullptr;
    Style _plate;
};
