#include "Systems/Online/Phone/phone_contacts.h"

#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Phone/landscape_phone.h"
#include "Systems/Online/Phone/phone_row.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/idle_view.h"

namespace {

class contact_card : public phone_row {
public:
    explicit contact_card(landscape_phone& phone) {
        pressed.connect(this, [this, &phone] { phone.open_person(Value(_person)); });
    }

    void show(const Value& person, const PublicProfile& known, bool connected, bool chosen) {
        _person = person;
        set_name("Contact_" + known.id);
        phone_row::show(known.name, known.equipment, chosen);
        community_layout::show_presence(*first, connected && known.online.value_or(false));
        second->set_text(known.map.empty() ? worded("Уровень %d", known.level) : known.region());
    }

private:
    Value _person;
};

}

phone_contacts::phone_contacts(landscape_phone& phone) : _phone(phone) {
    set_stretch(1, 1);
    set_gap(10);
    auto* tabs = add<Row>();
    tabs->set_gap(8);
    const auto tab = [&](const char* name, bool friends) {
        soft_button* button = concept_layout::button(*tabs, "", [this, friends] {
            _shows_friends = friends;
            friends ? _phone.navigate("friends") : refresh();
        });
        button->set_name(name);
        button->set_stretch(1);
        button->override("most_width", 0.0);
        return button;
    };
    _friends = tab("ContactsFriends", true);
    _nearby = tab("ContactsNearby", false);
    Scroll* scroll = concept_layout::hinted_scroll(*this);
    _somebody = static_cast<Control*>(scroll->parent());
    _list = scroll->add<ShownList>();
    _list->set_gaps(0, 8);
    _nobody = add<idle_view>("Data/Art/Retro/loading/razdolye.png");
}

void phone_contacts::refresh() {
    const Value snapshot = _phone.snapshot();
    _friends->set_text(worded("ДРУЗЬЯ (%d)", snapshot["friends"].size()));
    _nearby->set_text(worded("РЯДОМ (%d)", snapshot["players"].size()));
    FieldTheme::selection(*_friends, _shows_friends);
    FieldTheme::selection(*_nearby, !_shows_friends);
    const Value& people = snapshot[_shows_friends ? "friends" : "players"];
    _nobody->set_visible(people.empty());
    _somebody->set_visible(!people.empty());
    _nobody->set_reason(_shows_friends ? "В эфире пока нет знакомых. Найдите друга по позывному."
                                       : "Рядом пока нет доступных игроков.");
    const bool connected = _phone.connected();
    const std::string open = _phone.shown() == "person" ? _phone.peer()["id"].text() : "";
    _list->show(
        people, [](const Value& person) { return person["id"].text(); },
        [this](const Value&) { return make<contact_card>(_phone); },
        [&](contact_card& card, const Value& person) {
            card.show(person, {person, snapshot, _phone.profile}, connected,
                      !open.empty() && person["id"].view() == open);
        });
}
