#include "Systems/Online/Phone/phone_group.h"

#include <algorithm>

#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Phone/landscape_phone.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Online/idle_view.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double FACE = 88, FACE_ON_PHONE = 64;
constexpr Colour HEALTH = rgb(0xa8473a), WARNING = rgb(0xe0a39c);

class member_card : public Panel {
public:
    explicit member_card(landscape_phone& phone) {
        set_style(FieldTheme::quiet_style(FieldTheme::box(FieldTheme::PANEL, FieldTheme::BORDER, 4, 12)));
        auto* column = add<Column>();
        column->set_gap(6);
        auto* row = column->add<Row>();
        row->set_gap(12);
        const double face = safe_layout::phone() ? FACE_ON_PHONE : FACE;
        _portrait = row->add<community_portrait>();
        _portrait->set_least(face, face);
        auto* texts = row->add<Column>();
        texts->set_gap(2);
        texts->set_align(Fill::center);
        texts->set_stretch(1);
        _name = texts->add(FieldTheme::label("", 22));
        _role = texts->add(FieldTheme::label("", 18));
        for (soft_label* text : {_name, _role})
            text->set_most_lines(1);
        auto* health = texts->add<Row>();
        health->set_gap(8);
        _bar = health->add<Progress>();
        _bar->set_least(0, 12);
        _bar->set_stretch(1);
        _bar->set_fill(Fill::whole, Fill::center);
        _bar->override("background", FieldTheme::meter_track(rgb(0x161814)));
        _bar->override("fill", FieldTheme::box(HEALTH, rgb(0, 0), 0, 0));
        _health = health->add(FieldTheme::label("", 18, FieldTheme::MUTED));
        _kick = concept_layout::button(*column, "Исключить", [this, &phone] { phone.act("kick_group", _id); });
    }

    void show(const Value& member, bool leads, bool may_kick, bool live) {
        _id = member["id"].text();
        _name->set_text(member["name"].text("Выживший"));
        _portrait->show(member["equipment"], member["name"].view());
        _role->set_text(leads ? "Лидер группы" : worded("Уровень %d", member["level"].whole(1)));
        community_layout::tint(*_role, leads ? FieldTheme::GOLD : FieldTheme::MUTED);
        _bar->set_range(0, std::max(1.0, member["max_health"].real(100)));
        _bar->set_value(member["health"].real());
        _health->set_text(worded("%d / %d", member["health"].whole(), member["max_health"].whole()));
        _kick->set_visible(may_kick);
        _kick->set_enabled(live);
    }

private:
    std::string _id;
    community_portrait* _portrait;
    soft_label *_name, *_role, *_health;
    Progress* _bar;
    soft_button* _kick;
};

// Each once, in the order of the members.
std::string regions_of(const Value& members) {
    std::vector<std::string> names;
    for (const Value& member : members.items()) {
        const std::string name = PublicProfile::region(member["map_id"]);
        if (!name.empty() && !std::ranges::count(names, name))
            names.push_back(name);
    }
    std::string all;
    for (const std::string& name : names)
        all += (all.empty() ? "" : ", ") + name;
    return all;
}

}

phone_group::phone_group(landscape_phone& phone) : _phone(phone) {
    set_stretch(1, 1);
    set_gap(10);
    _title = community_layout::heading(*this, "", "phone").title;

    _alone = add<idle_view>("Data/Art/Camping/campfire_lit.png",
                            "Вы пока не в группе.\nПригласите игрока через его профиль или примите приглашение.");

    auto* together = add<Column>();
    together->set_stretch(1, 1);
    auto* column = concept_layout::hinted_scroll(*together)->add<Column>();
    _members = column->add<ShownList>();
    _members->set_gaps(0, 8);
    column->add(FieldTheme::label("СТАТУС ГРУППЫ", 22, FieldTheme::GOLD));
    auto* place = column->add<Row>();
    place->add(FieldTheme::label("РЕГИОН", 18, FieldTheme::MUTED));
    _regions = concept_layout::text(*place, "", 18);
    _leave = concept_layout::button(*together, "ПОКИНУТЬ ГРУППУ", [this] { _phone.act("leave_group"); });
    _leave->override("font_color", WARNING);
    _together = together;
}

void phone_group::refresh() {
    const Value snapshot = _phone.snapshot();
    const Value& group = snapshot["group"];
    const bool live = _phone.live(), first = _title->text().empty();
    if (!first && same(group, _group) && live == _live)
        return;
    _group = group;
    _live = live;
    const Value& members = group["members"];
    _title->set_text(worded("ГРУППА · %d", members.size()));
    _alone->set_visible(group.empty());
    _together->set_visible(!group.empty());
    const Value& own = snapshot["self"]["id"];
    const bool leads = !own.is_null() && group["leader"] == own;
    _members->show(
        members, [](const Value& member) { return member["id"].text(); },
        [this](const Value&) { return make<member_card>(_phone); },
        [&](member_card& card, const Value& member) {
            const bool is_leader = member["id"] == group["leader"];
            card.show(member, is_leader, leads && !is_leader, live);
        });
    _regions->set_text(regions_of(members));
    _leave->set_enabled(live);
}
