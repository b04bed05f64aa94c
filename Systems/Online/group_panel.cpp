#include "Systems/Online/group_panel.h"

#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Systems/Map/map_portrait.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/offline_signal.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr size_t OTHERS = social_limits::GROUP - 1;
constexpr double PORTRAIT = 44;
// Two tiles side by side where each gets so much.
constexpr double TILE = 150;

class member_tile : public Panel {
public:
    explicit member_tile(social_service& service) {
        auto* column = add<Column>();
        column->set_gap(4);
        _name = column->add(FieldTheme::label("", 18));
        auto* row = column->add<Row>();
        row->set_gap(8);
        _portrait = row->add<map_portrait>(PORTRAIT);
        _portrait->add<offline_signal>()->fill_parent();
        auto* texts = row->add<Column>();
        texts->set_gap(0);
        texts->set_stretch(1);
        texts->set_align(Fill::center);
        _health = texts->add(FieldTheme::label("", 18, FieldTheme::GREEN));
        _distance = texts->add(FieldTheme::label("", 18, FieldTheme::MUTED));
        for (soft_label* text : {_name, _health, _distance})
            text->set_most_lines(1);
        _kick = column->add<soft_button>("Исключить");
        _kick->pressed.connect(this, [this, &service] { service.act("kick_group", _id); });
    }

    void show(const Value& member, bool may_kick) {
        const bool taken = !member["id"].is_null();
        if (_id.empty() || taken != _taken)
            set_style(FieldTheme::quiet_style(
                FieldTheme::box(FieldTheme::PANEL, taken ? FieldTheme::GREEN : FieldTheme::BORDER, 4, 12)));
        _taken = taken;
        _id = member["id"].text("free");
        const bool connected = member["connected"].boolean(member["online"].boolean());
        _portrait->set_visible(taken);
        _portrait->update_profile(member);
        _portrait->set_disconnected(!connected);
        _portrait->child<Control>("OfflineSignal")->set_visible(!connected);
        _name->set_text(taken ? member["name"].text() : "+ Свободно");
        _health->set_visible(taken);
        _health->set_text(worded("%d / %d", member["health"].whole(), member["max_health"].whole()));
        _distance->set_visible(taken);
        _distance->set_text(connected ? worded("%.1f км", member["distance_km"].real()) : "Не в сети");
        _kick->set_name("Kick_" + _id);
        _kick->set_visible(taken && may_kick);
    }

private:
    map_portrait* _portrait;
    soft_label *_name, *_health, *_distance;
    soft_button* _kick;
    std::string _id;
    bool _taken = false;
};

}

group_panel::group_panel(social_service& service) : _service(service) {
    set_name("OnlineGroup");
    set_gap(8);
    set_visible(false);
}

void group_panel::assemble() {
    auto* heading = add<Row>();
    _title = heading->add(FieldTheme::label("", 18));
    _title->set_stretch(1);
    _title->set_most_lines(1);
    heading->add<soft_button>("Выйти")->pressed.connect(this, [this] { _service.act("leave_group"); });
    _tiles = add<ShownList>();
    _tiles->set_column_width(TILE, 1, 2);
    _tiles->set_gaps(6, 6);
    _service.changed.connect(this, &group_panel::_refresh);
    _refresh();
}

void group_panel::_refresh() {
    const Value snapshot = _service.snapshot();
    const Value& group = snapshot["group"];
    set_visible(!group.empty());
    if (group.empty() || same(group, _group))
        return;
    _group = group;
    const Value own = snapshot["self"]["id"];
    _title->set_text(worded("ГРУППА · %d / %d", group["members"].size(), social_limits::GROUP));
    Value others = Value::list();
    for (const Value& member : group["members"].items())
        if (member["id"] != own)
            others.add(member);
    while (others.size() < OTHERS)
        others.add(Value::record());
    _tiles->show(
        others, [](const Value& member) { return member["id"].text("free"); },
        [this](const Value&) { return make<member_tile>(_service); },
        [&](member_tile& tile, const Value& member) { tile.show(member, group["leader"] == own); });
}
