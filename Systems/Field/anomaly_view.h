// anomaly_view.h
// Everything that the player sees and hears of an anomaly: the screen's tint, the counter's clicks, the hum, how the
// hunt goes. It lies over the 3D view and under the controls; radar and bar stand among these.
#pragma once
#include <array>
#include <string>

#include "Platform/Core/random.h"
#include "Platform/Interface/control.h"
#include "Platform/Sound/player.h"
#include "Systems/Field/anomaly_fx.h"
#include "Systems/Field/field_activity.h"

class Shade;
class anomaly_capture;
class anomaly_radar;
class field_hud;

class anomaly_view : public Control {
public:
    anomaly_view(field_activity host, field_hud& hud);

    // The step, and the seconds since its marker began to run.
    Signal<int64_t, double> capture_requested;

    void update_profile(const Value& profile, double now);
    bool inside() const { return _inside; }
    // The shard, as the field's interactions list it; null for none, and while it is being captured.
    Value shard_object() const;
    // In place of the field's title: what kind it is, and how long it goes on. Empty outside.
    const std::string& title() const { return _title; }
    anomaly_capture& bar() const { return *_bar; }

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _tell(const Value& result);
    void _tint(double seconds);
    void _click(double seconds);
    void _count_down();
    void _hum(const std::string& kind);

    const field_activity _host;
    anomaly_radar* _radar;
    anomaly_capture* _bar;
    anomaly_fx _fx;
    Value _own = Value::record();
    bool _inside = false;
    double _now = 0;
    std::string _title;

    // The last outcome that was told; below 0 before the first profile from inside.
    int64_t _told = -1;
    Point _shard_at;
    std::string _warned;

    Shade* _screen = nullptr;
    double _dose = 0;
    double _psyche = 0;
    double _shown_dose = 0;
    double _shown_psyche = 0;
    std::array<Player*, 3> _clicks{};
    size_t _turn = 0;
    double _until_click = 0;
    Player* _hums = nullptr;
    std::string _heard;
    Tween _fade;
    Random _random = Random::free();
};
