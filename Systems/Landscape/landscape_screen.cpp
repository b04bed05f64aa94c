#include "Systems/Landscape/landscape_screen.h"

#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/travel_model.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/UI/level_badge.h"
#include "Systems/UI/music_toggle.h"
#include "Systems/UI/survival_hud.h"

namespace {

constexpr double CELL = 104;
constexpr double MESSAGE_TIME = 6;
constexpr Colour REFUSAL = rgb(0xce9496);

class bag_cell : public soft_button {
public:
    explicit bag_cell(const Value& item) : _id(item["definition_id"].text()) {
        set_least(CELL, CELL);
        FieldTheme::slot_button(*this, true);
        const Value definition = item_catalog::definition(_id);
        set_tooltip(definition["name"].text());
        _icon = add<item_icon>(definition, item);
    }
    void show(const Value& item) { _icon->update_condition(item); }

private:
    const std::string _id;
    item_icon* _icon;
};

}

landscape_screen::landscape_screen() {
    set_name("CharacterScreen");
}

void landscape_screen::assemble() {
    auto* whole = add<Column>();
    whole->fill_parent();
    _build_header(*whole);
    _vitals = whole->add<survival_hud>();
    _vitals->set_least(0, 64);
    _build_bag(*whole);
    for (soft_label** line : {&_message, &_connection}) {
        *line = whole->add(FieldTheme::label("", 22, REFUSAL));
        (*line)->set_wrapped(true);
        (*line)->set_align(Align::center);
        (*line)->set_visible(false);
    }

    auto* rows = whole->add<Column>();
    rows->set_name("NavigationRows");
    navigation = rows->add<Row>();
    _use_button = navigation->add<soft_button>("Использовать");
    FieldTheme::primary(*_use_button);
    _use_button->pressed.connect(this, &landscape_screen::_use);
    navigation->add<soft_button>("Выйти")->pressed.connect(this, [this] { logout_requested.emit(); });
    for (Node* button : navigation->children()) {
        static_cast<Control*>(button)->set_least(0, 64);
        static_cast<Control*>(button)->set_stretch(1);
    }
    _show();
    _select("");
    if (social_service)
        social_service->changed.connect(this, [this] {
            _connection->set_text(social_service->status());
            _connection->set_visible(social_service->lost());
        });
}

void landscape_screen::_build_header(Control& whole) {
    auto* header = whole.add<Row>();
    _level = header->add<level_badge>();
    _level->set_least(72, 72);
    auto* names = header->add<Column>();
    names->set_gap(0);
    names->set_stretch(1);
    _name = names->add(FieldTheme::label("", 40, FieldTheme::GOLD));
    _place = names->add(FieldTheme::label("", 24, FieldTheme::MUTED));
    header->add<music_toggle>()->set_fill(Fill::whole, Fill::center);
}

void landscape_screen::_build_bag(Control& whole) {
    auto* row = whole.add<Row>();
    row->set_stretch(0, 1);
    Column* left = concept_layout::panel(*row, 2);
    _load = concept_layout::text(*left, "", 24, FieldTheme::GOLD);
    _bag = concept_layout::hinted_scroll(*left)->add<ShownList>();
    _bag->set_column_width(CELL);
    _bag->set_gaps(8, 8);
    _details = concept_layout::hinted_scroll(*concept_layout::panel(*row, 1))->add<Column>();
}

void landscape_screen::update_profile(const Value& changed, int request) {
    profile = changed;
    _show();
    _end_request(request);
}

void landscape_screen::_show() {
    _level->set_level(static_cast<int>(profile["level"].whole(1)));
    _name->set_text(profile["display_name"].text());
    _place->set_text(travel_model::map_definition(profile["travel"]["map_id"].view())["name"].text());
    _vitals->update_profile(profile);
    _load->set_text("Рюкзак · " + inventory_capacity::summary(profile));
    _bag->show(
        profile["inventory"], [](const Value& item) { return item["instance_id"].text(); },
        [this](const Value& item) {
            auto cell = make<bag_cell>(item);
            cell->pressed.connect(this, [this, id = item["instance_id"].text()] { _select(id); });
            return cell;
        },
        [](bag_cell& cell, const Value& item) { cell.show(item); });
}

void landscape_screen::_select(const std::string& instance_id) {
    Value chosen;
    for (const Value& item : profile["inventory"].items())
        if (item["instance_id"].view() == instance_id)
            chosen = item;
    if (_details->children().empty() || chosen != _selected)
        concept_layout::item_details(*_details, chosen);
    _selected = chosen;
    const Value& definition = item_catalog::definition_of(chosen);
    _use_button->set_enabled(_awaited == 0 && definition.has("consumable"));
}

void landscape_screen::_use() {
    _say("");
    _awaited = ++_requests;
    _use_button->set_enabled(false);
    inventory_action_requested.emit("use", _selected["instance_id"].text(), "", _awaited);
}

void landscape_screen::show_world_error(const request_failure& failure) {
    // While the connection is lost, every look at the world fails.
    if (failure.request != 0 || !_connection->visible())
        _say(failure.message);
}

void landscape_screen::show_inventory_error(const request_failure& failure) {
    _end_request(failure.request);
    _say(failure.message);
}

void landscape_screen::_end_request(int request) {
    if (request == _awaited)
        _awaited = 0;
    _select(_selected["instance_id"].text());
}

// It stays until the player does something, or for a while.
void landscape_screen::_say(const std::string& message) {
    _message->set_text(message);
    _message->set_visible(!message.empty());
    _forgetting.stop();
    if (!message.empty())
        _forgetting = after(MESSAGE_TIME, [this] { _say(""); });
}
